import { expect, test } from 'vitest'
import { balanceColumns } from '@/components/ui/card-wall'
import { dollItem, estimateCardRpx, mergeByTime, storyItem } from './feed-items'
import { splitTags } from './tag-chips'

test('merges by time, dolls first at equal times and unknown times last, into the shorter column', () => {
  const doll = (agentId: string, createdAt?: string, agentName = 'Luna') =>
    dollItem({ agentId, createdAt, agentName })
  const story = (id: number, updateDate: string) => storyItem({ id, updateDate, title: '巷口的灯' })
  const items = mergeByTime(
    [doll('1'), doll('2', '2026-01-01 10:00:00'), doll('3', '2026-01-01 12:00:00', '十个字的名字要占两行')],
    [story(4, '2026-01-01 10:00:00'), story(5, '2026-01-01 11:00:00')],
  )
  expect(items.map(item => item.key)).toEqual(['a3', 's5', 'a2', 's4', 'a1'])
  expect(balanceColumns(items, estimateCardRpx).map(column => column.map(item => item.key))).toEqual([
    ['a3', 's4'],
    ['s5', 'a2', 'a1'],
  ])
})

test.each([
  ['', 676.67],
  ['Sixteen letters.', 676.67],
  ['Seventeen letters', 716.67],
  ['十个字的名字要占两行', 716.67],
])('a card titled %j is about %d rpx high', (title, height) => {
  expect(estimateCardRpx({ title })).toBeCloseTo(height)
})

test.each([
  [{ commentCnt: '3.9', stats: { commentCount: 7 }, adoptCnt: null, carrierCnt: 5 }, 3, 5],
  [{ commentCount: 0, commentTotal: 9, adoptCnt: -2, citedCnt: 4 }, 0, 0],
  [{ stats: { commentCount: 7 }, adoptCnt: 'many' }, 7, 0],
])('reads the counts of %j', (card, comments, uses) => {
  expect(dollItem(card)).toMatchObject({ comments, uses })
})

test.each<[string, string, string, string, textScale?: number]>([
  ['', '', '', ''],
  ['治愈 古风 傲娇 陪伴 校园 奇幻', '', '治愈 古风 傲娇 陪伴', '校园 奇幻'],
  ['治愈 古风 傲娇 陪伴 校园 奇幻', '奇幻', '奇幻 治愈 古风 傲娇', '陪伴 校园'],
  ['治愈 古风 傲娇 陪伴 校园 奇幻', '', '治愈 古风 傲娇', '陪伴 校园 奇幻', 1.3],
  ['温柔治愈 古风仙侠 傲娇毒舌 日常陪伴', '', '温柔治愈 古风仙侠 傲娇毒舌 日常陪伴', ''],
  ['温柔治愈 古风仙侠 傲娇毒舌 日常陪伴 猫', '', '温柔治愈 古风仙侠 傲娇毒舌', '日常陪伴 猫'],
])('of the tags %j with %j chosen, the row shows %j', (tags, chosen, visible, hidden, textScale) => {
  const list = (text: string) => text.split(' ').filter(Boolean)
  expect(splitTags(list(tags), chosen, textScale)).toEqual({ visible: list(visible), hidden: list(hidden) })
})
