import { effectScope } from 'vue'
import { expect, test, vi } from 'vitest'
import { createMessageList } from './message-list'

test.each([
  ['is repeated when the list has stopped above it', -100, false, 2],
  ['is not repeated when the reader has scrolled up again', -300, false, 1],
  ['is not repeated when the page has closed', -100, true, 1],
])('a jump to the end %s', (_, stoppedAt, isClosed, jumps) => {
  vi.useFakeTimers()
  const scope = effectScope()
  const list = scope.run(() => createMessageList())!
  const scroller = { scrollTop: 0, scrollTo: vi.fn() }
  list.scroller = scroller as unknown as HTMLElement
  const scroll = (top: number) => {
    scroller.scrollTop = top
    list.onScroll()
    vi.advanceTimersByTime(180)
  }
  scroll(-9000)
  list.scrollToBottom({ animated: true })
  scroll(-5000)
  scroll(stoppedAt)
  expect(scroller.scrollTo).toHaveBeenCalledOnce()
  if (isClosed) scope.stop()
  vi.advanceTimersByTime(10_000)
  expect(scroller.scrollTo).toHaveBeenCalledTimes(jumps)
  vi.useRealTimers()
})
