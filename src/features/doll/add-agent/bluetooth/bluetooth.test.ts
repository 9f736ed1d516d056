import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { ProvisioningPlugin } from '@/platform/provisioning'
import { mergeNetworks, signalColor } from './networks'
import { createProvisioner, type EspBleProvisioner } from './provisioner'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** A plugin that answers only when the test calls one of the callbacks that it got. */
function setUp() {
  const plugin = vi.mockObject<ProvisioningPlugin>({
    isBluetoothEnabledByJs: () => true,
    startScanByJs() {},
    stopScanByJs() {},
    connectByJs() {},
    readDeviceInfoByJs() {},
    establishSecureSessionByJs() {},
    scanWifiListByJs() {},
    sendWifiConfigByJs() {},
    disconnectByJs() {},
  })
  const session = createProvisioner(plugin)
  /** Starts to connect, and returns the plugin's success callback. */
  function connect(deviceId: string) {
    session.connect(deviceId).catch(() => {})
    return plugin.connectByJs.mock.lastCall![1]
  }
  return { plugin, session, connect, disconnected: () => plugin.disconnectByJs.mock.calls.flat() }
}

const wifi = { ssid: 'home', password: 'secret' }

test.each<[string, number, (session: EspBleProvisioner) => Promise<unknown>]>([
  ['scan', 15_000, session => session.startScan(() => {})],
  ['connect', 9000, session => session.connect('a')],
  ['read device info', 5000, session => session.readDeviceInfo('a')],
  ['secure session', 28_000, session => session.establishSecureSession('a', 'pop')],
  ['provisioning', 60_000, session => session.sendWifiConfig('a', wifi, () => {})],
])('%s times out after %i ms without cancelling the plugin', async (name, ms, start) => {
  const { plugin, session } = setUp()
  const failed = vi.fn()
  start(session).catch(failed)
  await vi.advanceTimersByTimeAsync(ms - 1)
  expect(failed).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1)
  expect(failed.mock.lastCall![0]).toMatchObject({ message: `${name} timeout`, code: 'DEVICE_NO_RESPONSE' })
  expect(plugin.stopScanByJs).not.toHaveBeenCalled()
})

test('a failed scan is an empty one, and other failures carry a code', async () => {
  const { plugin, session } = setUp()
  plugin.startScanByJs.mockImplementation((_, __, ___, onError) => onError({ code: 'OFF' }))
  plugin.scanWifiListByJs.mockImplementation((_, onSuccess) => onSuccess(null as never))
  plugin.connectByJs.mockImplementation((_, __, onError) => onError({}))
  await expect(session.startScan(() => {})).resolves.toBeUndefined()
  expect(await session.scanWifiList('a')).toEqual([])
  await expect(session.connect('a')).rejects.toMatchObject({ code: 'DEVICE_NO_RESPONSE' })
  expect(vi.getTimerCount()).toBe(0)
})

test('a device is disconnected before the next one and on release, even if the plugin throws', () => {
  const { plugin, session, connect, disconnected } = setUp()
  plugin.disconnectByJs.mockImplementation(() => {
    throw new Error('not connected')
  })
  connect('a')()
  connect('a')()
  expect(disconnected()).toEqual([])
  connect('b')()
  expect(disconnected()).toEqual(['a'])
  session.release()
  session.release()
  expect(disconnected()).toEqual(['a', 'b'])
})

test.each<[string, (context: ReturnType<typeof setUp>) => unknown, string[]]>([
  ['its time-out', () => vi.advanceTimersByTimeAsync(9000), ['a']],
  ['the release', ({ session }) => session.release(), ['a']],
  ['another device was chosen', ({ connect }) => connect('b'), ['a']],
  ['a second attempt began', ({ connect }) => vi.advanceTimersByTimeAsync(9000).then(() => connect('a')), []],
])('a connection that succeeds after %s is not left open', async (_, meanwhile, atOnce) => {
  const context = setUp()
  const succeed = context.connect('a')
  await meanwhile(context)
  succeed()
  expect(context.disconnected()).toEqual(atOnce)
  context.session.release()
  expect(context.disconnected()).toEqual(['a'])
})

test('networks are merged by name, sorted and coloured by strength', () => {
  const merged = mergeNetworks([
    { ssid: 'B', rssi: -60, auth: 3 },
    { ssid: 'A', rssi: -70, auth: 3 },
    { rssi: -10, auth: 0 },
    { ssid: 'A', rssi: -50, auth: 4 },
    { ssid: 'B', rssi: -60, auth: 0 },
  ])
  expect(merged).toEqual([
    { ssid: 'A', rssi: -50, auth: 4 },
    { ssid: 'B', rssi: -60, auth: 3 },
  ])
  expect([-55, -56, -70, -71].map(signalColor)).toEqual(['#4caf50', '#f0a020', '#f0a020', '#e05555'])
})
