import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope, ref } from 'vue'
import { requestOauthCredentials, type OauthProvider } from '@/platform/oauth'
import { currentToast } from '@/shell/toast'
import { useOauthCredentials } from './oauth'

let comeBack = () => {}
vi.mock(import('@/shell/pages'), async load => ({
  ...(await load()),
  onPageShow: listener => void (comeBack = listener),
}))
vi.mock(import('@/platform/oauth'), async load => ({ ...(await load()), requestOauthCredentials: vi.fn() }))

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** A page on which the user taps providers; each request waits for the test's answer. */
function openPage() {
  const scope = effectScope()
  const busy = ref(false)
  const request = scope.run(() => useOauthCredentials(busy, 'failed'))!
  function tap(provider: OauthProvider) {
    let [resolve, reject] = [(_: { provider: string }) => {}, (_: Error) => {}]
    const answer = new Promise<{ provider: string }>((...settle) => ([resolve, reject] = settle))
    vi.mocked(requestOauthCredentials).mockReturnValueOnce(answer)
    return { resolve, reject, credentials: request(provider) }
  }
  return { scope, busy, tap }
}

test('the page is busy until the credentials are used, and free again after a failure', async () => {
  const { busy, tap } = openPage()
  const qq = tap('qq')
  comeBack()
  await vi.advanceTimersByTimeAsync(1900)
  qq.resolve({ provider: 'qq' })
  expect(await qq.credentials).toEqual({ provider: 'qq' })
  await vi.advanceTimersByTimeAsync(9000)
  expect(busy.value).toBe(true)

  const apple = tap('apple')
  apple.reject(new Error('the phone’s own words'))
  expect(await apple.credentials).toBeUndefined()
  expect([busy.value, currentToast.value?.title]).toEqual([false, 'failed'])
})

test.each<[string, boolean, (page: ReturnType<typeof openPage>) => unknown]>([
  ['on a page that still waits', true, () => {}],
  [
    'after another provider was chosen and gave up',
    false,
    ({ tap, busy }) => (tap('apple'), (busy.value = false)),
  ],
  ['during another sign-in', false, ({ busy }) => (busy.value = true)],
  ['after the page was closed', false, ({ scope }) => scope.stop()],
])('two seconds after coming back the page is free; an answer %s counts: %s', async (_, counts, goOn) => {
  const page = openPage()
  const qq = page.tap('qq')
  comeBack()
  await vi.advanceTimersByTimeAsync(2000)
  expect(page.busy.value).toBe(false)
  goOn(page)
  const wasBusy = page.busy.value
  qq.resolve({ provider: 'qq' })
  expect(await qq.credentials).toEqual(counts ? { provider: 'qq' } : undefined)
  expect(page.busy.value).toBe(counts || wasBusy)
})
