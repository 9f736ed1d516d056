import { expect, test } from 'vitest'
import { addDaysToKey, monthGrid, sortWacalCities, sortWacalEvents } from './calendar'

test('a day lists events that need action first, and doll shows by city', () => {
  const events = ['show 杭州市', 'note', 'show 北京', 'watch', 'todo', 'gift', 'task'].map(text => {
    const [type, city] = text.split(' ')
    return { type, city }
  })
  const sorted = sortWacalEvents(events).map(({ type, city }) => type + (city ?? ''))
  expect(sorted).toEqual(['watch', 'todo', 'task', 'note', 'show北京', 'show杭州市', 'gift'])
})

test('cities keep their text, without blanks and repeats', () => {
  expect(sortWacalCities(['成都', ' 上海', '北京市', '上海', ''])).toEqual(['北京市', ' 上海', '成都'])
})

test('months and days follow the calendar', () => {
  expect(monthGrid(2025, 5)[0]).toBe(1)
  const february = monthGrid(2025, 1)
  expect([february.indexOf(1), february.at(-1)]).toEqual([6, 28])
  expect([addDaysToKey('2025-12-31', 1), addDaysToKey('2024-03-01', -1)]).toEqual([
    '2026-01-01',
    '2024-02-29',
  ])
})
