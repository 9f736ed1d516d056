/*
 * Checks how a toast gets its kind and when it goes, on fake timers because the module keeps one
 * shared timer.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { classifyToastKind, currentToast, hideToast, showToast } from './toast'

beforeEach(() => {
  vi.useFakeTimers()
  hideToast()
})

test.each([
  [undefined, '保存失败', 'error'],
  ['none', '请输入昵称', 'error'],
  [undefined, "CAN'T connect", 'error'],
  ['fail', '再试一次', 'error'],
  [undefined, '保存成功', 'none'],
  ['success', '失败的草稿已删除', 'success'],
])('icon %s with "%s" shows %s', (icon, title, kind) => {
  expect(classifyToastKind(icon, title)).toBe(kind)
})

test('a toast hides after its own duration; a loading toast stays', () => {
  showToast('one')
  vi.advanceTimersByTime(1400)
  // Showing "two" clears the timer of "one", which would end at 1500 ms. At 1400 + 499 = 1899 a
  // toast therefore still shows.
  showToast('two', { duration: 500 })
  vi.advanceTimersByTime(499)
  expect(currentToast.value?.title).toBe('two')
  vi.advanceTimersByTime(1)
  expect(currentToast.value).toBeNull()
  showToast('', { icon: 'loading' })
  vi.advanceTimersByTime(60_000)
  expect(currentToast.value).toMatchObject({ kind: 'loading' })
})
