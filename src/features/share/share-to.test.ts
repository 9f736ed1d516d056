import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openConfirm } from '@/shell/dialogs'
import { currentToast } from '@/shell/toast'
import { saveWithToast, shareTo } from './share-to'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

const picture = new File(['x'], 'poster.png')
const phone = (host: object) => vi.stubGlobal('window', { quenvaleHost: host })

test.each([
  ['in time', 7900, [true, 'saved']],
  ['late', 20_000, [false, 'failed', 'saved']],
  ['never', Infinity, [false, 'failed']],
])('a picture that the album takes %s is told', async (_, delay, [result, ...toasts]) => {
  phone({ saveToAlbum: () => new Promise(resolve => delay < Infinity && setTimeout(resolve, delay)) })
  const saved = saveWithToast(picture, { saved: 'saved', failed: 'failed' })
  await vi.advanceTimersByTimeAsync(8000)
  expect([await saved, currentToast.value?.title]).toEqual([result, toasts[0]])
  await vi.advanceTimersByTimeAsync(12_000)
  expect(currentToast.value?.title).toBe(toasts[1])
})

test.each([
  ['denied', 'permission.albumDenied'],
  [undefined, undefined],
])('an album that refuses with the code %s', async (code, explanation) => {
  phone({ saveToAlbum: () => Promise.reject(Object.assign(new Error(), { code })) })
  expect(await saveWithToast(picture, { saved: 'saved', failed: 'not saved' })).toBe(false)
  expect(openConfirm.value?.options.content).toBe(explanation)
  expect(currentToast.value?.title).toBe(explanation ? undefined : 'not saved')
  openConfirm.value?.answer(null)
})

test('a double tap shares once, and an app that never answers blocks nothing', async () => {
  const send = vi.fn(() => new Promise<void>(() => {}))
  phone({ plugins: { share: { qq: send } } })
  const tap = () =>
    void shareTo({ provider: 'qq' }, { image: picture }, { shared: '', noApp: '', failed: '' })
  tap()
  tap()
  expect(send).toHaveBeenCalledTimes(1)
  await vi.advanceTimersByTimeAsync(1000)
  tap()
  expect(send).toHaveBeenCalledTimes(2)
})
