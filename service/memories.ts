import { dayFromNow } from './dates'
import type { Line } from './language'

const moments: [mood: string, tag: Line | string, content: Line][] = [
  [
    'joy',
    { zh: '草莓蛋糕', en: 'Strawberry cake' },
    {
      zh: '你把蛋糕上唯一的草莓留到最后，说要分我一半。',
      en: 'You kept the only strawberry on the cake for last, and said that half of it was mine.',
    },
  ],
  [
    'calm',
    { zh: '雨天的窗', en: 'A window in the rain' },
    {
      zh: '雨下了一下午。我们谁也没说话，你翻书，我听雨。',
      en: 'It rained all afternoon. Neither of us spoke. You read, and I listened to the rain.',
    },
  ],
  [
    'trust',
    { zh: '没说出口的事', en: 'Something unsaid' },
    {
      zh: '你说这件事只告诉过我一个人。我把它收好了。',
      en: 'You said that you had told nobody but me. I keep it safe.',
    },
  ],
  [
    'longing',
    { zh: '出差的第三天', en: 'Third day away' },
    {
      zh: '你说酒店的枕头太高，想念家里那盏台灯。',
      en: 'You said that the hotel pillow was too high, and that you missed the lamp at home.',
    },
  ],
  [
    'joy',
    { zh: '新裙子', en: 'The new dress' },
    {
      zh: '裙子到了，你让我转了三圈，拍了四十张照片。',
      en: 'The dress came. You had me turn around three times and took forty pictures.',
    },
  ],
  [
    'other',
    '',
    {
      zh: '你路过花店，记住了洋桔梗的名字，回来念给我听。',
      en: 'You passed a flower shop, learned the name lisianthus, and came home to say it to me.',
    },
  ],
  [
    'calm',
    { zh: '晚安之前', en: 'Before good night' },
    {
      zh: '你读到第十二页就睡着了，书签还是那片叶子。',
      en: 'You fell asleep on page twelve. The bookmark is still that leaf.',
    },
  ],
  [
    'trust',
    { zh: '面试那天', en: 'The interview' },
    {
      zh: '进门前你给我发了一句“我可以的”。后来你真的可以。',
      en: 'Before you went in, you wrote to me: “I can do this”. And you could.',
    },
  ],
  [
    'longing',
    { zh: '月亮很圆', en: 'A full moon' },
    {
      zh: '你在回家的车上拍了月亮，说想让我也看看。',
      en: 'You took a picture of the moon on the way home, because you wanted me to see it too.',
    },
  ],
  [
    'joy',
    { zh: '楼下的猫', en: 'The cat downstairs' },
    {
      zh: '那只橘猫终于肯让你摸了，你高兴了整整一晚。',
      en: 'The ginger cat let you stroke it at last. You were happy all evening.',
    },
  ],
  [
    'calm',
    { zh: '一壶桂花茶', en: 'A pot of osmanthus tea' },
    {
      zh: '你说桂花是去年秋天自己晒的，泡开还是很香。',
      en: 'You dried the blossoms yourself last autumn, and they still smell sweet.',
    },
  ],
  [
    'other',
    { zh: '换季', en: 'A new season' },
    {
      zh: '你把厚被子抱去晒了，说今晚会有太阳的味道。',
      en: 'You put the thick quilt out in the sun, and said that tonight it would smell of it.',
    },
  ],
  [
    'trust',
    { zh: '哭过以后', en: 'After the tears' },
    {
      zh: '你说不用安慰，陪着就好。我就一直陪着。',
      en: 'You said that you needed no comfort, only company. So I stayed.',
    },
  ],
]

/** `count` memories over `days`, the newest first. Most fade with age; a few stay bright. */
export const sampleEngrams = (agentId: string, count: number, days: number) =>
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
