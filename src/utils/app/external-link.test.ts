import { afterEach, expect, test, vi } from 'vitest'
import { copyText } from '@/platform/clipboard'
import { currentToast } from '@/shell/toast'
import { openOutsideLink } from './external-link'

vi.mock('@/platform/clipboard', () => ({ copyText: vi.fn(async () => true) }))
afterEach(() => {
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

function stubOpener(result = async () => {}) {
  const openUrl = vi.fn(result)
  vi.stubGlobal('window', { quenvaleHost: { openUrl } })
  return openUrl
}

test.each([
  [' shop.example/a ', ['https://shop.example/a']],
  ['//shop.example/a', ['https://shop.example/a']],
  ['market://details?id=1', ['market://details?id=1']],
  ['JavaScript:alert(1)', []],
  ['intent://pay#Intent;end', []],
  ['  ', []],
])('%j opens %j', async (link, opened) => {
  const openUrl = stubOpener()
  expect(await openOutsideLink(link)).toBe(opened.length > 0)
  expect(openUrl.mock.calls.flat()).toEqual(opened)
})

test('copies the text first, waits for its tip to be read, and copies a link that no app opens', async () => {
  vi.useFakeTimers()
  const openUrl = stubOpener(() => Promise.reject(new Error('no app')))
  void openOutsideLink('shop://1', { copyText: ' code ', copiedTip: 'copied', fallbackTip: 'link copied' })
  await vi.advanceTimersByTimeAsync(599)
  expect([currentToast.value?.title, openUrl.mock.calls]).toEqual(['copied', []])
  await vi.advanceTimersByTimeAsync(1)
  expect(vi.mocked(copyText).mock.calls.flat()).toEqual(['code', 'shop://1'])
  expect(currentToast.value?.title).toBe('link copied')
})
