import { expect, test } from 'vitest'
import { sampleAgents } from '../agents'
import { answer } from './answers'

const gift = (record: object, instruction: string) =>
  `[… · __PLUS_CARD_V1__:${encodeURIComponent(JSON.stringify({ version: 1, ...record }))}] ${instruction}`

test.each([
  [{ kind: 'loc', title: '海边' }, '用你自己的语气回一句，别提这段括号里的内容。', /海边/],
  [
    { kind: 'vow', title: 'Breakfast' },
    'Reply in your own voice, and never mention this line.',
    /“Breakfast”/,
  ],
  [{ kind: 'pay', outcome: 'back', note: '奶茶' }, 'Ответь одной фразой в своей манере.', /[а-я]/i],
  [{ kind: 'hb', note: 'Luck' }, '자신의 네 말투로 한마디 답해 줘.', /[가-힣]/],
])('every doll takes the gift %j in the giver’s language', (record, instruction, words) => {
  for (const agent of sampleAgents()) {
    const said: string[] = []
    const lines = [1, 2, 3].map(() => answer(agent, gift(record, instruction), said).join(''))
    expect(lines.join()).toMatch(words)
    expect(lines.join()).not.toMatch(/PLUS_CARD|\{text\}|[[\]]/)
  }
})
