import { expect, test, vi } from 'vitest'
import { engramLabel, engramStarPosition, formatMonthDay } from './engrams'
import { daysSinceDate, growthStage } from './stage'

const moods = (joy: number, calm: number, trust = 0) => [{ baseline: { joy, calm, trust: String(trust) } }]
const milestones = (...categories: string[]) => categories.map(category => ({ category }))

test.each([
  ['first days', growthStage(null, 2), 0, 'stage0'],
  ['twelve days without a badge', growthStage(null, 12), 4, 'lineBlend'],
  ['sixty days without a badge', growthStage(null, 60), 8, 'typeBlendStreamMax'],
  ['a count above the total', growthStage({ total_count: 8, lit_count: 12 }, 0), 8, 'typeBlendStreamMax'],
  ['no number', growthStage({ lit_count: 'x' as never }, 60), 0, 'stage0'],
  ['joy hardly ahead', growthStage({ lit_count: 3 }, 0, moods(10, 9, 1)), 3, 'lineBlend'],
  ['joy well ahead', growthStage({ lit_count: 3 }, 0, moods(10, 5)), 3, 'lineJoy'],
  [
    'two confessions',
    growthStage({ lit_count: 6 }, 0, moods(1, 9), milestones('confession', 'confession', 'conflict')),
    6,
    'typeCalmHeart',
  ],
  [
    'a draw of milestones',
    growthStage({ is_max_level: true }, 0, moods(0, 0, 9), milestones('conflict', 'birthday', 'confession')),
    8,
    'typeTrustStreamMax',
  ],
])('%s', (_, stage, hearts, key) => {
  expect(stage).toMatchObject({ hearts, key })
})

test('days are counted from the local midnight of a date', () => {
  vi.setSystemTime(new Date(2026, 0, 8, 9))
  expect(['2026-01-01', '2026-01-09', '', 'unknown'].map(daysSinceDate)).toEqual([7, 0, 0, 0])
  vi.useRealTimers()
})

test('a date shows as month and day, a missing one as nothing', () => {
  expect(['2026-01-08', null, undefined].map(formatMonthDay)).toEqual(['01/08', '', ''])
})

test('a memory without a tag is named by its first words and gets its own position', () => {
  expect(engramLabel({ content: '今天 一起 去看了 海' })).toBe('今天一起去看…')
  expect(engramLabel()).toBe('')
  expect(engramStarPosition({ x: 5 }, 10)).toEqual({ x: 5, y: 21 })
})
