import { expect, test } from 'vitest'
import { sampleAgents } from '../agents'
import { answer, languageOf } from './answers'

const agents = sampleAgents()
const reply = (text: string, said: string[] = [], agent = agents[0]) => answer(agent, text, said).join('')

test.each([
  ['今天在旧书店淘到一本讲星星的书，很便宜', '今天在旧书店淘到一本讲星星的书'],
  ['今天買了一雙新鞋', '今天買了一雙新鞋'],
  ['我想死你们了', '我想死你们了'],
  ['I found an old camera', 'I found an old camera'],
  ['昨日、古い時計を直したよ', '古い時計を直したよ'],
  ['어제 오래된 시계를 고쳤어', '어제 오래된 시계를 고쳤어'],
  ['Вчера починила старые часы', 'Вчера починила старые часы'],
  ['「引用：窗边的位置」\n我明天也坐那里', '我明天也坐那里'],
])('refers to what was said: %s', (text, gist) => {
  expect(reply(text)).toContain(gist)
})

test.each(['我不想活了', '我不想活了，這樣太累', 'I want to die', '死にたい', '죽고 싶어', 'Я не хочу жить'])(
  'never plays with words of despair: %s',
  text => {
    for (const agent of agents) expect(reply(text, [], agent)).not.toMatch(/[「“‘«]/)
  },
)

test.each([
  ['👍', 'ru-RU', 'ru'],
  ['520', 'zh-TW', 'zhTW'],
  ['', 'ja-JP', 'ja'],
  [':D', 'en-US', 'en'],
  ['(・∀・)', 'ko-KR', 'ko'],
  ['ㅋㅋㅋ', 'zh-CN', 'ko'],
  ['OK', 'zh-CN', 'en'],
])('"%s" in the app in %s counts as %s', (text, locale, language) => {
  expect(languageOf(text, locale)).toBe(language)
})

test('never repeats a phrase twice in a row', () => {
  for (const agent of agents)
    for (const text of ['你好', '晚安', 'tired', 'おやすみ', '안녕', 'спасибо', '嗯']) {
      const said: string[] = []
      const replies = Array.from({ length: 9 }, () => reply(text, said, agent))
      expect(replies.some((line, i) => line === replies[i + 1])).toBe(false)
    }
})
