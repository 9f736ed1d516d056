import { expect, test } from 'vitest'
import type { WacalEvent } from '@/api/modules/wacal'
import { usePeriod } from './period'
import { posterData } from './poster'
import { agendaSections, doneSections, type DaySection } from './sections'

const today = '2026-03-10'
const lines = (sections: DaySection[]) =>
  sections.map(({ date, events }) => [date.slice(5), ...events.map(({ title }) => title)].join(' '))

const thisWeek = ['03-01 late', '03-10 watch note', '03-11 show', '03-12 show', '03-13', '03-17 day7']
test.each([
  ['week', thisWeek],
  ['month', [...thisWeek, '03-18 day8', '04-09 day30']],
  ['all', [...thisWeek, '03-18 day8', '04-09 day30', '04-10 day31']],
] as const)('the agenda of the scope "%s" lists each event once, up to its last day', (scope, expected) => {
  const events: WacalEvent[] = [
    { type: 'task', taskId: 1, date: '2026-03-01', title: 'late' },
    { type: 'todo', itemId: 1, date: '2026-03-09', title: 'past' },
    { type: 'note', noteId: 1, date: today, title: 'note' },
    { type: 'watch', id: 1, date: today, title: 'watch' },
    { type: 'show', showId: 1, date: '2026-03-11', title: 'show' },
    { type: 'show', showId: 1, date: '2026-03-12', title: 'show' },
    { type: 'todo', itemId: 2, date: '2026-03-17', title: 'day7' },
    { type: 'todo', itemId: 3, date: '2026-03-18', title: 'day8' },
    { type: 'note', noteId: 2, date: '2026-04-09', title: 'day30' },
    { type: 'note', noteId: 3, date: '2026-04-10', title: 'day31' },
    { type: 'task', taskId: 2, title: 'undated' },
  ]
  const growth = { '2026-03-09': { snapshots: [{}] }, '2026-03-13': { milestones: [{}] }, '2026-03-14': {} }
  expect(lines(agendaSections([...events, ...events], growth, today, scope))).toEqual(expected)
})

test('finished to-dos are grouped by their own date, the newest first', () => {
  const done = (title: string, date: string, doneDate: string): WacalEvent => ({
    type: 'task',
    title,
    date,
    doneDate,
  })
  const events = [
    done('a', '2026-03-01', today),
    done('b', '2026-03-05', '2026-03-02'),
    done('c', '2026-03-01', today),
  ]
  expect(lines(doneSections(events))).toEqual(['03-05 b', '03-01 a c'])
})

test('a week that spans two months is stepped through as two partial weeks', () => {
  const period = usePeriod('2025-12-24')
  period.setView('week')
  const weeks = ([1, 1, 1, -1, -1] as const).map(direction => {
    period.step(direction)
    return period.shownDays.map(key => key.slice(8) || '_').join(' ')
  })
  expect(weeks).toEqual([
    '28 29 30 31',
    '_ _ _ _ 01 02 03',
    '04 05 06 07 08 09 10',
    '_ _ _ _ 01 02 03',
    '28 29 30 31',
  ])
  expect([period.yearMonth, period.selected]).toEqual(['2025-12', '2025-12-24'])
})

test.each(['2026-13-01', '2026-02-30', '2026-3-5', '20260305'])('a link to the day %s opens today', day => {
  const period = usePeriod(day)
  expect(period.selected).toBe(period.today)
})

test("the poster sums each doll's memories of the month and takes its latest mood", () => {
  const poster = posterData(
    usePeriod(today),
    {
      '2026-03-20': {
        snapshots: [{ agentId: 7, dominant_emotion: 'calm', memory_count: 2 }, { memory_count: 1 }],
      },
      '2026-03-02': {
        snapshots: [{ agentId: '7', dominant_emotion: 'joy', memory_count: 3 }],
        milestones: [{ agentId: 7, category: 'birthday', title: '生日' }],
      },
      '2026-02-28': { snapshots: [{ agentId: 8, memory_count: 50 }] },
    },
    [{ name: '月见', agentId: '7' }],
  )
  expect(poster).toMatchObject({
    stats: { memories: 6, dolls: 2, milestones: 1 },
    dolls: [{ name: '月见', color: '#5E9A66', memories: 5 }, { memories: 1 }],
    milestones: [{ date: '3/2', doll: '月见', title: '生日' }],
  })
  expect(poster.cells?.[1]).toMatchObject({ d: 2, dots: ['#DC8A33', '#C06DA0'] })
})
