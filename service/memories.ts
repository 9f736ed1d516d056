import type { Engram } from '../src/api/modules/growth'
import { dayFromNow } from './dates'

const moments: [mood: string, tag: string, content: string][] = [
  ['joy', '草莓蛋糕', '你把蛋糕上唯一的草莓留到最后，说要分我一半。'],
  ['calm', '雨天的窗', '雨下了一下午。我们谁也没说话，你翻书，我听雨。'],
  ['trust', '没说出口的事', '你说这件事只告诉过我一个人。我把它收好了。'],
  ['longing', '出差的第三天', '你说酒店的枕头太高，想念家里那盏台灯。'],
  ['joy', '新裙子', '裙子到了，你让我转了三圈，拍了四十张照片。'],
  ['other', '', '你路过花店，记住了洋桔梗的名字，回来念给我听。'],
  ['calm', '晚安之前', '你读到第十二页就睡着了，书签还是那片叶子。'],
  ['trust', '面试那天', '进门前你给我发了一句“我可以的”。后来你真的可以。'],
  ['longing', '月亮很圆', '你在回家的车上拍了月亮，说想让我也看看。'],
  ['joy', '楼下的猫', '那只橘猫终于肯让你摸了，你高兴了整整一晚。'],
  ['calm', '一壶桂花茶', '你说桂花是去年秋天自己晒的，泡开还是很香。'],
  ['other', '换季', '你把厚被子抱去晒了，说今晚会有太阳的味道。'],
  ['trust', '哭过以后', '你说不用安慰，陪着就好。我就一直陪着。'],
]

/** `count` memories over `days`, the newest first. Most fade with age; a few stay bright. */
export const sampleEngrams = (agentId: string, count: number, days: number): Engram[] =>
  Array.from({ length: count }, (_, index) => {
    const [mood, tag, content] = moments[(index + Math.floor(index / 5) ** 2) % moments.length]
    const age = index / Math.max(1, count - 1)
    const weight = ((index * 0.618034) % 1) ** 3
    return {
      id: `${agentId}-${count - index}`,
      date: dayFromNow(-Math.round(age * days)),
      mood,
      tag,
      content,
      decayed_strength: +((1 - 0.45 * age) * (0.42 + 0.58 * weight)).toFixed(2),
    }
  })
