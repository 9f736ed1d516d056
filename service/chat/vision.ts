import jpeg from 'jpeg-js'
import { PNG } from 'pngjs'
import { languageOf, type Language } from './answers'

export interface PictureFacts {
  width: number
  height: number
  colour: Colour
}

type Colour = keyof typeof colours

/** Colour names in the order zh-CN, zh-TW, en, ja, ko, ru. */
const colours = {
  black: ['深深的黑色', '深深的黑色', 'black', '黒', '검은색', 'чёрный'],
  grey: ['淡淡的灰色', '淡淡的灰色', 'grey', 'グレー', '회색', 'серый'],
  white: ['干净的白色', '乾淨的白色', 'white', '白', '하얀색', 'белый'],
  red: ['热烈的红色', '熱烈的紅色', 'red', '赤', '빨간색', 'красный'],
  brown: ['暖暖的棕色', '暖暖的棕色', 'brown', '茶色', '갈색', 'коричневый'],
  orange: ['橘子一样的橙色', '橘子一樣的橙色', 'orange', 'オレンジ', '주황색', 'оранжевый'],
  beige: ['暖暖的米色', '暖暖的米色', 'beige', 'ベージュ', '베이지색', 'бежевый'],
  yellow: ['亮亮的黄色', '亮亮的黃色', 'yellow', '黄色', '노란색', 'жёлтый'],
  green: ['清清的绿色', '清清的綠色', 'green', '緑', '초록색', 'зелёный'],
  blue: ['安静的蓝色', '安靜的藍色', 'blue', '青', '파란색', 'синий'],
  purple: ['柔柔的紫色', '柔柔的紫色', 'purple', '紫', '보라색', 'фиолетовый'],
  pink: ['软软的粉色', '軟軟的粉色', 'pink', 'ピンク', '분홍색', 'розовый'],
} satisfies Record<string, Record<number, string>>

const sentences: Record<Language, (size: string, colour: string) => string> = {
  zhCN: (size, colour) => `我看看……这张照片是 ${size} 的，最显眼的是${colour}。真好看，再多给我讲讲它吧。`,
  zhTW: (size, colour) => `我看看……這張照片是 ${size} 的，最顯眼的是${colour}。真好看，再多跟我說說它吧。`,
  en: (size, colour) =>
    `Let me see… The picture is ${size}, and what I notice first is the ${colour}. Tell me more about it.`,
  ja: (size, colour) => `見せて……${size}の写真だね。いちばん目に入るのは${colour}。もっと聞かせて。`,
  ko: (size, colour) => `어디 보자… ${size} 사진이네. ${colour}이 제일 먼저 보여. 더 이야기해 줘.`,
  ru: (size, colour) =>
    `Дай посмотреть… Снимок ${size}, и первым в глаза бросается ${colour} цвет. Расскажи ещё.`,
}
const order: Language[] = ['zhCN', 'zhTW', 'en', 'ja', 'ko', 'ru']

/** Describes the picture in the language of the question. */
export function describePicture(
  { width, height, colour }: PictureFacts,
  question: string,
  locale?: string,
): string {
  const language = languageOf(question, locale)
  return sentences[language](`${width}×${height}`, colours[colour][order.indexOf(language)])
}

/** The size and dominant colour of a PNG or JPEG; undefined for other formats. */
export function analysePicture(bytes: Uint8Array): PictureFacts | undefined {
  try {
    const isPng = bytes[0] === 0x89
    const { width, height, data } = isPng
      ? PNG.sync.read(Buffer.from(bytes))
      : jpeg.decode(bytes, { maxMemoryUsageInMB: 1024 })
    const seen = new Map<Colour, number>()
    const step = 4 * Math.max(1, Math.floor((width * height) / 20_000))
    for (let at = 0; at < data.length; at += step) {
      if (data[at + 3] < 128) continue // transparent
      const colour = nameOf(data[at], data[at + 1], data[at + 2])
      seen.set(colour, (seen.get(colour) ?? 0) + 1)
    }
    const [[colour]] = [...seen].sort(([, a], [, b]) => b - a)
    return { width, height, colour }
  } catch {
    return undefined
  }
}

function nameOf(r: number, g: number, b: number): Colour {
  const [max, min] = [Math.max(r, g, b), Math.min(r, g, b)]
  const strength = max - min
  if (max < 45) return 'black'
  if (strength < 26) return max > 215 ? 'white' : 'grey'
  const sector = max === r ? (g - b) / strength : max === g ? 2 + (b - r) / strength : 4 + (r - g) / strength
  const hue = (60 * sector + 360) % 360
  if (hue < 15 || hue >= 340) return max > 200 && strength < 110 ? 'pink' : 'red'
  if (hue < 45) return max < 170 ? 'brown' : strength < 110 ? 'beige' : 'orange'
  if (hue < 70) return 'yellow'
  if (hue < 165) return 'green'
  if (hue < 255) return 'blue'
  return hue < 295 ? 'purple' : 'pink'
}
