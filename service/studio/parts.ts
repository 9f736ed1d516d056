/** What the 3D editor offers. All files are made on request: see `files.ts`. */

export interface Part {
  /** Also the name of its model or makeup. */
  id: string
  /**
   * Shown as it stands, and free to change, whereas the id ties the part to its model or makeup
   * and to the wears lists.
   */
  name: string
  /**
   * The helpers below set 4 for parts with several colours and 2 for makeup with a single tint;
   * parts with styles carry 5. The body is 1 although it has colours, so don't infer `colors` from
   * this number.
   */
  functionType: 1 | 2 | 3 | 4 | 5 | 6
  /** A whole number is fen, a number with a fraction yuan. */
  price: number
  /** The colours to choose from, or the first tint. */
  colors?: string[]
  /** The labels of the variants and their models. */
  styles?: Record<string, string>
}

/**
 * One shelf of the editor, and also one place on the doll: `dress` in `previews.ts` keeps a single
 * part per tab, with both head tabs counted as one place. Parts that should be worn together
 * therefore need separate tabs.
 */
export interface Tab {
  category: '素体' | '头部' | '服装' | '妆面'
  subCategory: string
  /**
   * Set only when the tab's path has a slash, as in '眉眼/睫毛'.
   */
  childSubCategory?: string
  /** What its previews show. */
  frame: Frame
  parts: Part[]
}

/**
 * Each name needs an entry in the `frames` table of `previews.ts`, which sets the camera and the
 * other things worn.
 */
export type Frame = 'doll' | 'head' | 'face' | 'eyes' | 'outfit' | 'legs' | 'feet'

/**
 * The body's option also indexes this list when the face is painted, so that face and body match.
 * Reordering it changes the skin of every base model.
 */
export const skinColors = ['#D9A08A', '#DDB0A4', '#C48A6C', '#8E5C46']
/**
 * Brows use this order as it is, while most wigs rotate it. The same option can therefore mean
 * different colours on a wig and on brows.
 */
const hairColors = ['#4E2A1C', '#1E1820', '#A87848', '#B06470', '#787494', '#34466E']
const ribbonColors = ['#7A1424', '#C87482', '#26365E', '#201A20', '#D8C8B0']
const sockColors = ['#D8CCC4', '#28222A', '#C8808C']

/**
 * `more` is spread last, so a key given there would win over the arguments before it.
 */
const part = (
  id: string,
  name: string,
  functionType: Part['functionType'],
  price: number,
  more: Partial<Part> = {},
): Part => ({ id, name, functionType, price, ...more })
const colored = (id: string, name: string, price: number, colors: string[]) =>
  part(id, name, 4, price, { colors })
const tinted = (id: string, name: string, price: number, color: string) =>
  part(id, name, 2, price, { colors: [color] })
/**
 * Takes the parts as trailing arguments, and their order is the order in which the tab lists them.
 */
const tab = (category: Tab['category'], path: string, frame: Frame, ...parts: Part[]): Tab => {
  // '眉眼/眼珠' gives both names; '素体' has no slash and leaves the second undefined.
  const [subCategory, childSubCategory] = path.split('/')
  return { category, subCategory, childSubCategory, frame, parts }
}

/**
 * Ids must be unique across all tabs, because `findEntry` stops at the first match. Prices follow
 * the rule on `Part`: 29800 is 298 yuan and 46.8 is 46.8 yuan, so a price of 25 yuan has to be
 * written 2500. The slices rotate the hair colours to give each wig its own default: `wig-waves`
 * starts with the fifth, '#787494', and then wraps round to the first four.
 */
export const tabs: Tab[] = [
  tab('素体', '素体', 'doll', part('body', '六分素体', 1, 29800, { colors: skinColors })),
  tab('头部', '开眼', 'face', part('head-open', '团子脸', 1, 16800)),
  tab('头部', '眠眼', 'face', part('head-sleeping', '好梦', 1, 16800)),
  tab(
    '头部',
    '眉眼/眼珠',
    'eyes',
    part('eyes-glass', '玻璃眼', 5, 3600, {
      styles: {
        琥珀: 'eyes-glass',
        湖蓝: 'eyes-glass-lake',
        苔绿: 'eyes-glass-moss',
        蔷薇: 'eyes-glass-rose',
      },
    }),
    part('eyes-star', '星河', 1, 46.8),
  ),
  tab('头部', '眉眼/睫毛', 'eyes', part('lashes-soft', '轻羽', 1, 0), part('lashes-long', '小扇子', 1, 800)),
  tab(
    '头部',
    '眉眼/眉毛',
    'eyes',
    colored('brows-willow', '柳叶眉', 0, hairColors),
    colored('brows-shy', '困困眉', 600, hairColors),
  ),
  tab(
    '头部',
    '发型',
    'head',
    colored('wig-bob', '栗子短发', 6800, hairColors),
    colored('wig-waves', '长卷发', 8800, [...hairColors.slice(4), ...hairColors.slice(0, 4)]),
    colored('wig-twintails', '双马尾', 7800, [...hairColors.slice(2), ...hairColors.slice(0, 2)]),
    colored('wig-braids', '麻花辫', 7800, [...hairColors.slice(3), ...hairColors.slice(0, 3)]),
    colored('wig-buns', '双丸子', 7200, [...hairColors.slice(1), hairColors[0]]),
  ),
  tab(
    '服装',
    '衣服',
    'outfit',
    part('dress-lolita', '茶会洋装', 5, 15800, {
      styles: { 草莓: 'dress-lolita', 晴空: 'dress-lolita-sky', 夜曲: 'dress-lolita-night' },
    }),
    part('dress-sailor', '水手服', 1, 12800),
    part('dress-ruqun', '齐胸襦裙', 1, 18800),
    colored('knit-sweater', '软软毛衣', 9800, ['#B8803C', '#66785E', '#B8707A', '#566A90']),
  ),
  tab(
    '服装',
    '袜子',
    'legs',
    colored('socks-knee', '花边小腿袜', 1200, sockColors),
    colored('socks-long', '过膝袜', 1600, sockColors),
  ),
  tab(
    '服装',
    '鞋子',
    'feet',
    colored('shoes-strap', '蝴蝶结皮鞋', 4200, ribbonColors),
    part('shoes-boots', '系带小靴', 1, 5600),
  ),
  tab(
    '服装',
    '饰品',
    'head',
    colored('hair-bow', '蝴蝶结发箍', 1800, ribbonColors),
    part('hair-beret', '奶油贝雷帽', 1, 2800),
    part('hair-blossoms', '桃花簪', 1, 25.5),
    part('hair-rabbit', '兔耳朵', 1, 2200),
  ),
  tab(
    '妆面',
    '全妆',
    'face',
    part('makeup-peach', '蜜桃妆', 1, 8800),
    part('makeup-plum', '落梅妆', 1, 12800),
    tinted('makeup-mist', '烟霞妆', 9800, '#8A5FB0'),
    part('makeup-custom', '自定义妆面', 6, 15800),
  ),
  tab(
    '妆面',
    '腮红',
    'face',
    tinted('blush-round', '苹果腮红', 1500, '#EE5F6C'),
    part('blush-tipsy', '微醺腮红', 3, 1500),
  ),
  tab(
    '妆面',
    '唇妆',
    'face',
    tinted('lips-bitten', '咬唇', 1500, '#DC2F48'),
    tinted('lips-full', '点绛唇', 1800, '#B01226'),
  ),
  tab('妆面', '眼妆', 'eyes', tinted('shadow-soft', '晕染眼影', 2000, '#C86A58')),
  tab('妆面', '美瞳', 'eyes', part('lens-ring', '双色美瞳', 3, 2400)),
  tab(
    '妆面',
    '痣与花钿',
    'face',
    part('mark-freckles', '小雀斑', 1, 800),
    part('mark-mole', '泪痣', 1, 0),
    part('mark-flower', '梅花钿', 3, 1200),
  ),
]

/** A part as a doll wears it; `option` counts through the part's colours or styles. */
export type Worn = [id: string, option?: number]

/**
 * An omitted option means 0, and each id must exist in `tabs`. Options count through the part's
 * own list: ['eyes-glass', 2] is the third style, 'eyes-glass-moss'. Brows and wigs are matched by
 * colour, not by number: for doll 4, `brows-shy` at 4 and `wig-waves` at 0 are both '#787494'. The
 * body comes first, which `studio.test.ts` checks.
 */
export const baseModels: { id: string; name: string; wears: Worn[] }[] = [
  {
    id: '1',
    name: '小栗',
    wears: [
      ['body'],
      ['head-open'],
      ['eyes-glass'],
      ['lashes-soft'],
      ['brows-willow'],
      ['wig-bob'],
      ['dress-lolita'],
      ['socks-knee'],
      ['shoes-strap'],
      ['hair-bow'],
    ],
  },
  {
    id: '2',
    name: '月白',
    wears: [
      ['body', 1],
      ['head-open'],
      ['eyes-glass', 2],
      ['lashes-long'],
      ['brows-willow', 1],
      ['wig-buns'],
      ['dress-ruqun'],
      ['shoes-strap', 1],
      ['hair-blossoms'],
      ['makeup-plum'],
    ],
  },
  {
    id: '3',
    name: '晴夏',
    wears: [
      ['body', 2],
      ['head-open'],
      ['eyes-glass', 1],
      ['lashes-long'],
      ['brows-willow'],
      ['wig-twintails'],
      ['dress-sailor'],
      ['socks-long'],
      ['shoes-strap', 2],
      ['blush-round'],
      ['lips-bitten'],
      ['shadow-soft'],
    ],
  },
  {
    id: '4',
    name: '眠眠',
    wears: [
      ['body'],
      ['head-sleeping'],
      ['eyes-star'],
      ['lashes-long'],
      ['brows-shy', 4],
      ['wig-waves'],
      ['knit-sweater', 2],
      ['socks-knee'],
      ['shoes-boots'],
      ['hair-beret'],
    ],
  },
]

/**
 * Searches all tabs in order and gives undefined for an unknown id. The returned `tab` is the very
 * object from `tabs`, not a copy, so callers can compare it by identity, as `dress` does with its
 * Map keys.
 */
export function findEntry(id: string): { tab: Tab; part: Part } | undefined {
  return tabs.flatMap(tab => tab.parts.map(part => ({ tab, part }))).find(({ part }) => part.id === id)
}

/** Lenses lie on the eyeballs, and have a mask for each eye. */
export const isLens = ({ id }: Part) => id.startsWith('lens-')
