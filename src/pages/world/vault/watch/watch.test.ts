import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { copyText } from '@/platform/clipboard'
import type { AppHost } from '@/platform/host'
import { currentToast } from '@/shell/toast'
import { loadTexts } from '@/texts'
import { scheduleWatchAlarm } from './alarm'
import { useDateTimeChoice } from './date-time'

vi.mock('@/platform/clipboard', () => ({ copyText: vi.fn() }))
beforeAll(() => loadTexts('zh-CN'))
beforeEach(() => void vi.setSystemTime(new Date(2026, 2, 1)))
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
  vi.resetAllMocks()
})

const androidWithoutClock: AppHost = {
  osName: 'android',
  startActivity() {
    throw new Error('no activity')
  },
}
const sale = '2026-03-05 20:00'

test.each([
  ['2026-02-30 10:00', {}, undefined, '先选好预期日期时间'],
  ['2026-03-01', {}, undefined, '这个时刻已经过了'],
  [sale, {}, true, '这台设备不能直接写闹钟，已复制时刻'],
  [sale, {}, false, '时刻也未能复制'],
  [sale, androidWithoutClock, true, '这台设备不能直接写闹钟'],
])(
  'an alarm for %s on %j (clipboard takes it: %s) says %s',
  async (expectDate, quenvaleHost, copied, message) => {
    vi.stubGlobal('window', { quenvaleHost })
    vi.mocked(copyText).mockResolvedValue(!!copied)
    await scheduleWatchAlarm({ name: '裙'.repeat(20), expectDate })
    expect(currentToast.value?.title).toContain(message)
    const label = `3月5日 20:00:00 开抢 · ${'裙'.repeat(16)}…`
    expect(vi.mocked(copyText).mock.calls.flat()).toEqual(copied === undefined ? [] : [label])
  },
)

test('the picker keeps its days, its months and its result within the limits', () => {
  const [min, max] = [new Date(2026, 1, 10, 10), new Date(2026, 11, 31)]
  const choice = useDateTimeChoice(min, max)
  choice.startAt(new Date(2020, 0, 1))
  expect([-1, 1, 10, 12].map(choice.canMove)).toEqual([false, true, true, false])
  expect(choice.calendarCells[0].date).toEqual(new Date(2026, 1, 1))
  expect(choice.calendarCells.filter(({ disabled }) => disabled)).toHaveLength(9)

  choice.step('Hours', -1)
  expect([choice.pending.getHours(), choice.result()]).toEqual([9, min])
  choice.chooseDay(max)
  expect([choice.monthStart.getMonth(), choice.result()]).toEqual([11, max])
})
