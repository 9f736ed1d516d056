import type { GeneratedCardUsage, GeneratedTheme, WishPrompt } from '../../src/api/modules/story-drafting'
import type { WithLines } from '../language'
import { templateScripts } from './templates'

/** In place of a language model, cards and colours are chosen by the words of the wish. */

const cardKinds = [
  { root: 'EnvironmentData', named: /环境|天气|场景|environment|weather/i },
  { root: 'Clue', named: /线索|侦探|悬疑|clue|detective/i },
  { root: 'Affinity', named: /好感|信任|恋|affinity|trust/i },
  { root: 'Phone', named: /手机|短信|消息|phone|message/i },
  { root: 'Log', named: /日志|日记|信件|log|letter|diary/i },
]

const cardRules: Record<string, [string, string]> = {
  EnvironmentData: [
    '进入新场景，或天气明显变化时，出环境卡。',
    'When the scene or the weather changes, show the environment card.',
  ],
  Clue: [
    '拿到新线索时出线索卡；同一条线索不出第二次。',
    'When a new clue is found, show the clue card once.',
  ],
  Affinity: [
    '态度明显变化时出好感度卡，数值写 0–100 的整数。',
    'When an attitude shifts, show the affinity card, from 0 to 100.',
  ],
  Phone: ['收到消息时出手机卡。', 'When a message arrives, show the phone card.'],
  Log: ['读到信件或日记时出日志卡。', 'When a letter or a diary is read, show the log card.'],
}

/** Those that the English template lacks. */
const englishCards = `
<Clue><Title>Torn ticket</Title><Detail>Something is written on the back.</Detail><Confidence>3</Confidence></Clue>
<Affinity><Name>Wren</Name><Trust>52</Trust><Guard>41</Guard></Affinity>
<Phone><Sender>Unknown</Sender><Time>23:17</Time><Message>Are you still awake?</Message></Phone>`

export function generateCardUsage(wish: string, lang = 'zh-CN'): WithLines<GeneratedCardUsage> {
  const isChinese = lang.startsWith('zh')
  const wished = cardKinds.filter(({ named }) => named.test(wish))
  const roots = (wished.length ? wished : cardKinds.slice(0, 1)).map(({ root }) => root)
  const { lighthouse, cinema, airport } = templateScripts
  const samples = isChinese
    ? cinema.openingMarkup + airport.openingMarkup
    : lighthouse.openingMarkup + englishCards
  const rules = roots.map(root => cardRules[root][isChinese ? 0 : 1])
  const blocks = roots.map(root => new RegExp(`<${root}>[^]*?</${root}>`).exec(samples)![0])
  return {
    markup: [rules.join('\n'), ...blocks].join('\n\n'),
    repairs: /每[^，。]*段|every/i.test(wish)
      ? [
          {
            zh: '按频率出卡的要求已改成按剧情事件出卡',
            en: 'Cards follow the events of the story, not a frequency',
          },
        ]
      : [],
    warnings: wished.length
      ? []
      : [
          {
            zh: '没看出想要哪种卡片，先给了一张环境卡',
            en: 'You named no kind of card, so here is an environment card',
          },
        ],
  }
}

const hues = [
  [/蓝|海|港|雨|blue|sea|rain/i, 208],
  [/绿|森|竹|green|forest/i, 150],
  [/粉|樱|玫|pink|rose/i, 342],
  [/紫|梦|星|purple|violet|dream/i, 268],
  [/红|朱|red/i, 6],
] as const

export function generateTheme(wish: string): WithLines<GeneratedTheme> {
  const hue = hues.find(([named]) => named.test(wish))?.[1] ?? 38
  const isDark = /夜|暗|深|黑|night|dark/i.test(wish)
  const color = (saturation: number, lightness: number, alpha = 1) =>
    `hsla(${hue}, ${saturation}%, ${isDark ? 100 - lightness : lightness}%, ${alpha})`
  return {
    vars: {
      '--spn-ink': color(30, 14),
      '--spn-dim': color(18, 32),
      '--spn-faint': color(14, 40),
      '--spn-accent': color(58, 32),
      '--spn-good': isDark ? '#79c39b' : '#2f7d4a',
      '--spn-warn': isDark ? '#e0b263' : '#8f5f12',
      '--spn-bad': isDark ? '#e2807c' : '#b9443d',
      '--spn-card': color(45, 91, 0.94),
      '--spn-line': color(30, 30, 0.22),
      '--spn-narration': color(40, 93, 0.9),
      '--spn-narration-ink': color(30, 14),
      '--spn-narration-dialogue': color(58, 30),
      '--spn-narration-pad': '26rpx',
      '--spn-narration-radius': '24rpx',
      '--spn-user': color(42, 26),
      '--spn-user-ink': color(40, 96),
      ...(/玻璃|glass/i.test(wish) && { '--spn-card-blur': '24rpx' }),
    },
    repairs: /字体|font/i.test(wish)
      ? [{ zh: '主题不能更换字体，这一项已略去', en: 'A theme cannot change the font' }]
      : [],
  }
}

export const cardUsagePrompt = (lang = 'zh-CN'): WithLines<WishPrompt> => {
  const { markup } = generateCardUsage('', lang)
  return {
    copyPrompt: {
      zh: `请为一本互动剧本写「卡片用法」，语言为 ${lang}。我想要：{{wish}}\n先一行一条写明何时出哪张卡，再给每种卡一个样例，最多 6 种。照这个格式：\n\n${markup}`,
      en: `Write the card rules of an interactive story in the language ${lang}. My wish: {{wish}}\nFirst say when to show which card, one rule per line. Then give an example of each kind, 6 kinds at most. Keep this format:\n\n${markup}`,
    },
    wishHint: {
      zh: '环境卡和线索卡，章末不出卡',
      en: 'environment and clue cards, none at the end of a chapter',
    },
  }
}

const themeExample = JSON.stringify(generateTheme('').vars, null, 2)

export const themePrompt: WithLines<WishPrompt> = {
  copyPrompt: {
    zh: `请为一本互动剧本配一套主题。我想要：{{wish}}\n只输出 JSON，沿用下面的变量名，文字要看得清：\n\n${themeExample}`,
    en: `Design a theme for an interactive story. My wish: {{wish}}\nAnswer in JSON only, with the variable names of this example and easily readable text:\n\n${themeExample}`,
  },
  wishHint: { zh: '温暖的旧纸张，安静，耐看', en: 'warm old paper, quiet and timeless' },
}
