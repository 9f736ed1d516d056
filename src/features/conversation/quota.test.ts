import { effectScope, nextTick, ref } from 'vue'
import { expect, test, vi } from 'vitest'
import { useDailyRenewal } from './quota'

test.each([
  ['in the evening is asked for from midnight until it is renewed', [21, 0], 181],
  ['soon after midnight may be that of the day before, and is asked for until one', [0, 10], 99],
  ['later is not asked for on the same day', [9, 0], 0],
])('a quota that is used up %s', async (_, [hour, minute], count) => {
  vi.useFakeTimers({ now: new Date(2030, 2, 5, hour, minute) })
  const isUsedUp = ref(false)
  const renew = vi.fn()
  const scope = effectScope()
  scope.run(() => useDailyRenewal(() => isUsedUp.value, renew))
  isUsedUp.value = true
  await nextTick()
  vi.advanceTimersByTime(4.5 * 3_600_000)
  scope.stop()
  expect(renew).toHaveBeenCalledTimes(count)
})
