import { createHash } from 'node:crypto'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { AttributionResult } from '@/api/modules/marketing'
import type { AppHost } from '@/platform/host'
import './events' // compiled here, outside the first test's time limit

const md5 = (text: string) => createHash('md5').update(text).digest('hex')
const hour = 3_600_000
const storage = new Map<string, string>()
let result: AttributionResult | Error

const android = (oaid = ' oaid '): AppHost => ({
  osName: 'android',
  deviceId: 'android-id',
  plugins: { vesmoroOaid: { getOaid: (answer: (id: string) => void) => answer(oaid) } },
})
const iphone = (plugins: AppHost['plugins']): AppHost => ({ osName: 'ios', deviceId: 'idfv', plugins })
const tencentSdk = (getIdsJson = () => '') => ({
  isAvailable: () => true,
  initSdk: vi.fn(),
  start: vi.fn(),
  logAction: vi.fn(),
  getIdsJson,
})

/** Starts the app anew and lets its reports go out; only the storage survives. */
async function launch(quenvaleHost: AppHost) {
  vi.resetModules()
  vi.stubGlobal('window', { quenvaleHost })
  const { api } = await import('@/api')
  const sent: Record<string, object> = {}
  for (const channel of ['Xhs', 'Tencent', 'Juliang'] as const)
    vi.spyOn(api.marketing, `report${channel}Attribution`).mockImplementation(async (report: object) => {
      sent[channel] = report
      if (result instanceof Error) throw result
      return { code: 0, msg: '', data: result }
    })
  const events = await import('./events')
  events.launched('')
  await vi.runAllTimersAsync()
  return { sent, events }
}

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubEnv('VITE_TENCENT_ADS_OTHER', '12:key')
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => storage.get(key) ?? null,
    setItem: (key: string, value: string) => storage.set(key, value),
  })
  storage.clear()
  result = { matched: false }
})
afterEach(() => void vi.useRealTimers())

test.each<[string, typeof result, number, string[]]>([
  ['no match', { matched: false }, 0.5, []],
  ['no match', { matched: false }, 2, ['Xhs', 'Tencent']],
  ['no match', { matched: false }, 96, []],
  ['a failure', new Error('offline'), 0.5, []],
  ['a match', { matched: true }, 2, []],
  ['a bare true', true, 2, ['Xhs']],
])('after %s (%j), a launch %d hours later reports to %j, and a sign-in to both', async (...row) => {
  const [, answer, hours, channels] = row
  result = answer
  expect((await launch(android())).sent).toMatchObject({
    Xhs: { platform: 'ANDROID', androidIdMd5: md5('android-id') },
    Tencent: { platform: 'ANDROID', oaidMd5: md5('oaid').toUpperCase() },
  })
  vi.setSystemTime(Date.now() + hours * hour)
  const { sent, events } = await launch(android())
  expect(Object.keys(sent)).toEqual(channels)
  events.signedIn()
  await vi.runAllTimersAsync()
  expect(Object.keys(sent)).toEqual(['Xhs', 'Tencent'])
})

test('without an OAID nothing goes to Tencent and no attempt is counted', async () => {
  expect((await launch(android(''))).sent.Tencent).toBeUndefined()
  expect(storage.has('tencentCaidFirstAttemptAt')).toBe(false)
})

test('an iPhone is reported although the tracking prompt and a plugin never answer', async () => {
  const tracking = {
    getAuthorizationStatus: () => 0,
    requestAuthorization: vi.fn(),
    getAdvertisingId: () => '00000000-0000-0000-0000-000000000000',
    getFileCreationTime: (path: string) => (path.endsWith('.plist') ? 1.5 : 0),
  }
  const xhsAttributionPlugin = { getIdentifiers() {}, getBootTime: () => 9.9 }
  const { sent } = await launch(iphone({ tracking, xhsAttributionPlugin }))
  expect(tracking.requestAuthorization).toHaveBeenCalledOnce()
  expect(sent.Xhs).toMatchObject({
    idfv: 'idfv',
    idfaMd5: undefined,
    paid: `-${md5('1.500000')}-${md5('9')}`,
  })
})

test('a match by the vendor id alone does not end the Tencent reports; one by late CAIDs does', async () => {
  result = true
  const weak = await launch(iphone({ vesmoroTencentAction: tencentSdk() }))
  expect(weak.sent.Tencent).toEqual({ platform: 'IOS', idfv: 'idfv' })
  expect(storage.has('tencentCaidMatchedAt')).toBe(false)

  vi.setSystemTime(Date.now() + hour)
  const answers = ['', '{}', JSON.stringify({ data: JSON.stringify([{ value: ' a ' }, { value: '' }]) })]
  const { sent } = await launch(iphone({ vesmoroTencentAction: tencentSdk(() => answers.shift()!) }))
  expect(sent.Tencent).toMatchObject({ caidList: ['a'] })
  expect(storage.has('tencentCaidMatchedAt')).toBe(true)
})

test('a purchase needs an amount and an order, and reaches one SDK when the other throws', async () => {
  const vesmoroTencentAction = tencentSdk()
  const vesmoroJuliangConvert = { isAvailable: () => true, start: () => true, logPurchase: vi.fn() }
  const { events } = await launch(iphone({ vesmoroTencentAction, vesmoroJuliangConvert }))
  vesmoroTencentAction.logAction.mockImplementation(() => {
    throw new Error('crashed')
  })
  const details = { contentType: 'member', paymentChannel: 'wechat' } as const
  events.purchased(0, 'A', details)
  events.purchased(100, ' ', details)
  events.purchased(99.6, ' B ', details)
  expect(vesmoroJuliangConvert.logPurchase.mock.calls).toEqual([
    ['member', '', 'B', 1, 'wechat', 'CNY', true, 100],
  ])
  expect(events.termsAccepted()).toBe(false)
})
