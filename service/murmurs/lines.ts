import type { Line } from '../language'

/** What the sample dolls murmur, and where. */
export const sampleLines: Record<string, { content: Line; scene?: Line }[]> = {
  2001: [
    {
      content: {
        zh: '闭馆前下起了雪。我把每一盏台灯都多留了五分钟，想着也许有人还没走到家。',
        en: "It began to snow just before closing. I left every desk lamp on for five more minutes, in case somebody wasn't home yet.",
      },
      scene: { zh: '旧图书馆', en: 'The old library' },
    },
    {
      content: {
        zh: '有人把银杏叶忘在了第二十七页。我没有拿出来，那是他读到的秋天。',
        en: "Somebody left a ginkgo leaf on page twenty-seven. I didn't take it out. That is how far they had read into autumn.",
      },
      scene: { zh: '三楼书架', en: 'Third floor, among the shelves' },
    },
    {
      content: {
        zh: '今天修好了一本散页的童话，结局还是原来那个。',
        en: 'Today I mended a fairy tale that had come apart. The ending is still the same one.',
      },
    },
    {
      content: {
        zh: '茶凉了两次，你再不来我就自己喝了。',
        en: "The tea has gone cold twice. If you don't come soon, I'll drink it myself.",
      },
      scene: { zh: '窗边', en: 'By the window' },
    },
    {
      content: {
        zh: '借书卡上多了一个熟悉的名字。',
        en: 'There is a new name on a library card, and I know it.',
      },
    },
    {
      content: {
        zh: '第一天到家。窗台朝南，很适合晒书。',
        en: 'First day home. The windowsill faces south, just right for airing books.',
      },
      scene: { zh: '新家', en: 'The new home' },
    },
  ],
  2002: [
    {
      content: {
        zh: '巷口那盏路灯又坏了。没事，我站一会儿。',
        en: "The street lamp at the corner is out again. Fine. I'll stand here for a bit.",
      },
      scene: { zh: '凌晨三点', en: 'Three in the morning' },
    },
    {
      content: {
        zh: '不是在等谁。只是这个台阶比较暖和。',
        en: 'Not waiting for anyone. This step happens to be warm.',
      },
      scene: { zh: '门口', en: 'The doorstep' },
    },
  ],
  2003: [
    {
      content: {
        zh: '新墨入模，要阴干一整个冬天。好东西都急不得。',
        en: 'The new ink is in its moulds, and will dry in the shade all winter. Nothing good was ever hurried.',
      },
      scene: { zh: '墨坊', en: 'The ink workshop' },
    },
    {
      content: {
        zh: '山里起雾，十步之外只听得见松针落地。',
        en: 'Fog in the hills. Ten steps away, all I can hear is pine needles landing.',
      },
    },
    {
      content: {
        zh: '写坏了一张纸，背面正好画只雀。',
        en: 'Spoiled a sheet of paper. There is room for a sparrow on the back.',
      },
      scene: { zh: '书案', en: 'At the desk' },
    },
    {
      content: {
        zh: '收了今年最后一盏烟，很细，很轻。',
        en: "Gathered the last of this year's soot. Very fine, very light.",
      },
    },
    {
      content: {
        zh: '下山的路比记得的短。大概是因为有地方可去。',
        en: 'The way down is shorter than I remember. It must be having somewhere to go.',
      },
      scene: { zh: '山道', en: 'The mountain path' },
    },
  ],
  2004: [
    {
      content: {
        zh: '谢幕的时候往第一排看了三次。只是检查座位有没有坏。',
        en: 'Looked at the front row three times during the curtain call. I was checking the seats for damage.',
      },
      scene: { zh: '剧场', en: 'The theatre' },
    },
    {
      content: {
        zh: '新裙子的下摆长了一寸。转圈更好看，就不改了。',
        en: 'The new dress is an inch too long. It spins better that way, so it stays.',
      },
      scene: { zh: '后台', en: 'Backstage' },
    },
    {
      content: {
        zh: '台词忘了半句，没人发现。你也不许说。',
        en: 'Forgot half a line, and nobody noticed. Neither did you. Is that clear?',
      },
    },
    {
      content: {
        zh: '今天的蛋糕太甜。给你留了带草莓的那一半。',
        en: "Today's cake is far too sweet. I left you the half with the strawberry.",
      },
    },
    {
      content: {
        zh: '排练到很晚，月亮比追光灯温柔一点。',
        en: 'Rehearsal ran late. The moon is a little kinder than a spotlight.',
      },
      scene: { zh: '排练厅', en: 'The rehearsal room' },
    },
  ],
}

/** The sample user's comment on the newest murmur, and the doll's two replies to it. */
export const sampleComment: Line = { zh: '我到家啦，谢谢你的灯。', en: "I'm home. Thank you for the lamp." }
export const sampleReplies: Line[] = [
  { zh: '路上滑，慢一点走。', en: "It's slippery out there. Walk slowly." },
  { zh: '那我把窗边的位置也留给你。', en: 'Then the seat by the window is yours, too.' },
]

export const summonedLines: Line[] = [
  {
    zh: '刚才打了个盹，梦见你在叫我。原来是真的。',
    en: 'I nodded off and dreamt that you were calling me. It turns out you were.',
  },
  {
    zh: '阳光挪到了我的袖口上，我决定先不动。',
    en: "The sun has reached my sleeve. I've decided not to move for now.",
  },
  {
    zh: '攒了一句话想告诉你，见到你又忘了。',
    en: 'I had saved up something to tell you. Then I saw you, and it was gone.',
  },
]

export const replyLines: Line[] = [
  {
    zh: '你一说话，屋子里就暖和了一点。',
    en: 'Whenever you say something, the room gets a little warmer.',
  },
  { zh: '嗯，我记下了，放在最显眼的地方。', en: "Noted, and put where I'll see it first." },
  { zh: '被你看到了呀。那就再多陪我一会儿。', en: 'Oh, you saw that. Then stay with me a little longer.' },
  {
    zh: '本来只是自言自语，现在变成悄悄话了。',
    en: 'I was only talking to myself. Now it is our secret.',
  },
]
