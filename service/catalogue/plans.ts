import type { PlannerRecord, PlanRecord, PlanUpdateRecord } from '../../src/api/modules/catalogue'
import { dateTimeAgo, dayFromNow } from '../dates'
import { pick } from '../records'
import { samplePhoto } from '../vault/pictures'
import { portraitPath } from '../world/portrait'

const planners: PlannerRecord[] = [
  {
    id: 501,
    name: '灯下人形社',
    xhsUrl: 'https://notes.example.com/dengxia',
    taobaoUrl: 'dengxia.example.net',
  },
  {
    id: 502,
    name: '白瓷匣',
    xhsUrl: 'notes.example.com/baicixia',
    taobaoUrl: 'https://baicixia.example.net',
  },
  { id: 503, name: '苔原小作坊', xhsUrl: 'https://notes.example.com/taiyuan' },
  { id: 504, name: '十三月造物', taobaoUrl: 'https://shisanyue.example.net' },
  { id: 505, name: '纸鸢与铃' },
]

/** A series, what it is about, and its five dolls. */
const series = [
  ['夜读', '写给每一个舍不得关灯的晚上。', '月下书房 雾港信使 墨色学徒 末班车诗人 星图管理员'],
  ['四时花信', '一季一朵花，一朵花一位小小的守护者。', '樱时 槐序 桂魄 梅见 藤花眠'],
  ['旧剧院', '散场之后，他们才开始自己的演出。', '红丝绒首席 提线人 谢幕之后 包厢来客 小小报幕员'],
  ['山中来信', '住在云和松树之间的邻居们。', '采茶童子 松间雪 溪边制墨人 鹿鸣 守林人的女儿'],
  ['甜点铺', '每天下午三点准时出炉。', '焦糖布丁 薄荷苏打 蜜桃千层 栗子蒙布朗 海盐可可'],
  ['深海邮局', '把没寄出的话交给洋流。', '珍珠邮差 灯塔看守 水母小姐 沉船钢琴师 潮汐'],
  ['长安夜', '上元灯会上擦肩而过的人。', '提灯 朱砂 琵琶行 更夫阿九 青衫客'],
  ['云上列车', '下一站，晴。', '晴空乘务员 风向标 晚霞旅人 气球贩子 终点站'],
  ['冬眠', '把冬天睡成一个很长的梦。', '初雪 壁炉边 霜糖 围巾精灵 惊蛰'],
]

const sizes = [
  ['6分', '27cm'],
  ['4分', '42cm'],
  ['12分', '13cm'],
  ['8分', '17cm'],
  ['3分', '58cm'],
  ['特六', '31cm'],
  ['叔体', '72cm'],
]
const colours = ['8c3b4a', '4a6591', '5b7a56', 'b0803c', '6a5596', '2f6670']

export const samplePlans = (): PlanRecord[] =>
  series
    .flatMap(([title, motto, names], group) =>
      names.split(' ').map((name, place) => ({ title, motto, name, group, place })),
    )
    .sort((one, other) => one.place - other.place)
    .map(({ title, motto, name, group }, n) => {
      const [scale, sizeDesc] = pick(sizes, n)
      const seed = 200 + n
      return {
        id: 5001 + n,
        name,
        series: title,
        scale,
        sizeDesc,
        productType: pick(['明盒', '盲盒'], n),
        styleSpec: pick(
          ['单款，附替换手型', '基础款 6，隐藏款 1', '普肌 / 白肌两款', '基础款 4，隐藏款 1'],
          n,
        ),
        features: pick(['头盖可拆，可换眼', '双关节，磁吸手脚', '附官妆与全套娃衣'], n),
        wigType: pick(['假发', '植发', '假发 / MJD'], n),
        releaseMonth: dayFromNow(60 - 20 * ((n * 7) % 45)).slice(0, 7),
        saleStatus: pick(['PRE_SALE', 'ON_SALE', 'ON_SALE', 'OFF_SALE', 'ON_SALE'], n),
        description: `「${title}」系列：${motto}\n${name}的妆面与衣装都是手工完成，每一只会有细微不同。`,
        coverUrl: portraitPath(seed, pick(['cover', 'full', 'cover', 'cover', 'avatar'] as const, n)),
        images: [
          portraitPath(seed, 'cover', 1),
          portraitPath(seed, 'full', 2),
          samplePhoto('dress', pick(colours, n)),
        ],
        planner: pick(planners, group),
      }
    })

const stages = [
  ['设定', '第一版设定图', '改了七稿，终于定下了眉眼。'],
  ['原型', '原型打磨中', '下巴收了一点点，侧脸更柔和了。'],
  ['打样', '树脂样到了', '肤色比预想的更暖，自然光下很好看。'],
  ['妆面', '官妆试色', '两版腮红，大家更喜欢哪一版？'],
  [
    '生产',
    '本周工期汇报',
    '头模已经全部脱模。\n身体完成了大约六成。\n手型有一批气泡，已经返工。\n娃衣的蕾丝到货了。\n包装盒在等烫金。\n出生证正在手写编号。\n谢谢大家的耐心，下周见。',
  ],
]

/** The newest first. The first plan has several pages of them, and every fourth plan has none. */
export function sampleUpdates(planId: number): PlanUpdateRecord[] {
  const n = planId - 5001
  return Array.from({ length: n ? (n < 45 ? n % 4 : 0) : 45 }, (_, index) => {
    const [stage, title, content] = pick(stages, 49 - index)
    const pictures = [
      samplePhoto('head', pick(colours, index)),
      portraitPath(200 + n, 'cover', index % 4),
      samplePhoto('body', 'f8e9dc'),
    ]
    return {
      id: planId * 100 + index,
      stage,
      title,
      content,
      publishTime: dateTimeAgo(30 + 101 * index),
      sourceUrl: index % 2 ? '' : `https://notes.example.com/posts/${planId}-${index}`,
      images: pictures.slice(index % 4),
    }
  })
}
