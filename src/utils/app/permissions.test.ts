import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openConfirm } from '@/shell/dialogs'
import { ensurePermission, explainIfDenied, permissionBanner } from './permissions'

const openSettings = vi.fn()
const request = vi.fn()

function phone(osName: string, status: unknown) {
  const plugins = { permissions: { status: async () => status, request } }
  vi.stubGlobal('window', { quenvaleHost: { osName, plugins, openSettings } })
}

beforeEach(() => vi.useFakeTimers())
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
  vi.clearAllMocks()
})

test.each([
  ['android', 'granted', 'camera'],
  ['ios', 'denied', 'record'],
  ['harmony', 'denied', 'bluetooth'],
] as const)('%s with the state %s: %s needs no question', async (osName, status, name) => {
  phone(osName, status)
  if (osName !== 'android') vi.stubGlobal('navigator', {})
  expect(await ensurePermission(name)).toBe(true)
  expect(permissionBanner.value).toBeNull()
  expect(request).not.toHaveBeenCalled()
})

test.each([true, false])('the banner shows during the system prompt; granted: %s', async answer => {
  phone('android', 'prompt')
  let reply = (_allowed: boolean) => {}
  request.mockReturnValue(new Promise(resolve => (reply = resolve)))
  const result = ensurePermission('record')
  await vi.waitFor(() => expect(request).toHaveBeenCalledWith('android.permission.RECORD_AUDIO'))
  expect(permissionBanner.value).toEqual({
    title: 'permission.recordTitle',
    reason: 'permission.recordReason',
  })
  reply(answer)
  expect(await result).toBe(answer)
  expect(permissionBanner.value).toBeNull()
})

test('the banner hides after 15 seconds even if the prompt never resolves', async () => {
  phone('android', 'prompt')
  request.mockReturnValue(new Promise(() => {}))
  void ensurePermission('camera')
  await vi.advanceTimersByTimeAsync(14_900)
  expect(permissionBanner.value).not.toBeNull()
  await vi.advanceTimersByTimeAsync(200)
  expect(permissionBanner.value).toBeNull()
})

test.each([true, false])(
  'after a permanent denial the settings open only if confirmed: %s',
  async confirmed => {
    phone('android', 'denied')
    const result = ensurePermission('bluetooth')
    await vi.waitFor(() => expect(openConfirm.value?.options.content).toBe('permission.bluetoothDenied'))
    openConfirm.value!.answer(confirmed)
    expect(await result).toBe(false)
    expect(openSettings).toHaveBeenCalledTimes(confirmed ? 1 : 0)
  },
)

test.each([
  [new DOMException('', 'NotAllowedError'), 'permission.cameraDenied'],
  [{ code: 'denied' }, 'permission.cameraDenied'],
  [new DOMException('', 'NotReadableError'), undefined],
])('a camera that did not open because of %o is explained by %s', (error, explanation) => {
  phone('ios', undefined)
  expect(explainIfDenied('camera', error)).toBe(!!explanation)
  expect(openConfirm.value?.options.content).toBe(explanation)
  openConfirm.value?.answer(null)
})
