import type {
  OnPluginError,
  ProvisioningPlugin,
  ProvisionStep,
  WifiApRecord,
} from '../../../../src/platform/provisioning'
import { Failure, type Facility } from '../phone'

const dolls = [
  { deviceId: 'ble-1', name: 'Vesmoro_7C21', macAddress: '24:6F:28:B4:7C:21' },
  { deviceId: 'ble-2', name: 'Vesmoro_09E5', macAddress: '24:6F:28:B4:09:E5' },
]

/** As a radio reports them: unsorted, one name from two access points, and one without a name. */
const networks: WifiApRecord[] = [
  { ssid: '栗子的小屋', rssi: -72, auth: 3 },
  { ssid: 'Corner Cafe', rssi: -78, auth: 0 },
  { ssid: '栗子的小屋', rssi: -46, auth: 3 },
  { ssid: '', rssi: -50, auth: 3 },
  { ssid: 'Atelier-2.4G', rssi: -63, auth: 3 },
  { ssid: '三楼图书馆', rssi: -84, auth: 4 },
]
const wifiPassword = 'quenvale'

/** The local service issues the same. */
const proofOf = (deviceId: string) => `proof-of-client-${deviceId}`

const wait = (ms: number) => new Promise(resolve => setTimeout(resolve, ms))

/**
 * Two hardware dolls in Bluetooth range. A test scripts an operation with `service.phone.next('bluetooth.connect', …)`:
 * "silent" never answers, "late" answers after 70 seconds, and any other answer is the code with which it fails. After
 * "BLUETOOTH_OFF" the radio is off until the next scan.
 */
const bluetooth: Facility = ({ scripted }) => {
  const links = new Map<string, 'connected' | 'secure'>()
  let latestScan = 0
  let isRadioOn = true

  /** Secrets stay out of `details`, which tests can read. */
  async function begin(operation: string, deviceId: string | undefined, ms: number) {
    const answer = await scripted({ name: `bluetooth.${operation}`, details: deviceId })
    if (answer === 'silent') await new Promise(() => {})
    await wait(answer === 'late' ? 70_000 : ms)
    isRadioOn = answer !== 'BLUETOOTH_OFF'
    if (answer && answer !== 'late') throw new Failure(answer)
  }

  function requireLink(deviceId: string, secure = false) {
    if (secure ? links.get(deviceId) !== 'secure' : !links.has(deviceId))
      throw new Failure('DEVICE_NO_RESPONSE')
  }

  const run = <Result>(
    onSuccess: (result: Result) => void,
    onError: OnPluginError,
    work: () => Promise<Result>,
  ) => void work().then(onSuccess, onError)

  const plugin: ProvisioningPlugin = {
    isBluetoothEnabledByJs: () => isRadioOn,
    startScanByJs: (prefix, onFound, onFinished, onError) =>
      run(onFinished, onError, async () => {
        const scan = ++latestScan
        await begin('startScan', undefined, 600)
        // A device advertises again and again.
        for (const doll of [...dolls, dolls[0]]) {
          if (scan !== latestScan) return
          if (doll.name.startsWith(prefix)) onFound({ ...doll })
          await wait(400)
        }
      }),
    stopScanByJs: () => void latestScan++,
    connectByJs: (deviceId, onSuccess, onError) =>
      run(onSuccess, onError, async () => {
        await begin('connect', deviceId, 500)
        links.set(deviceId, 'connected')
      }),
    readDeviceInfoByJs: (deviceId, onSuccess, onError) =>
      run(onSuccess, onError, async () => {
        await begin('readDeviceInfo', deviceId, 200)
        requireLink(deviceId)
        const { macAddress } = dolls.find(doll => doll.deviceId === deviceId)!
        return { clientId: `client-${deviceId}`, macAddress }
      }),
    establishSecureSessionByJs: (deviceId, pop, onSuccess, onError) =>
      run(onSuccess, onError, async () => {
        await begin('establishSecureSession', deviceId, 500)
        requireLink(deviceId)
        if (pop !== proofOf(deviceId)) throw new Failure('WRONG_PROOF')
        links.set(deviceId, 'secure')
      }),
    scanWifiListByJs: (deviceId, onSuccess, onError) =>
      run(onSuccess, onError, async () => {
        await begin('scanWifiList', deviceId, 1000)
        requireLink(deviceId, true)
        return networks
      }),
    sendWifiConfigByJs: (deviceId, ssid, password, onProgress, onSuccess, onError) =>
      run(onSuccess, onError, async () => {
        async function report(step: ProvisionStep, work: () => Promise<unknown>) {
          onProgress({ step, status: 'active' })
          await work().catch(error => {
            onProgress({ step, status: 'failed' })
            throw error
          })
          onProgress({ step, status: 'done' })
        }
        await report('transfer', async () => {
          await begin('sendWifiConfig', deviceId, 800)
          requireLink(deviceId, true)
        })
        await report('connect', async () => {
          await wait(1500)
          const network = networks.find(one => one.ssid === ssid)
          if (!network) throw new Failure('NETWORK_NOT_FOUND')
          if (network.auth && password !== wifiPassword) throw new Failure('WIFI_AUTH_ERROR')
        })
        await report('register', () => wait(800))
      }),
    disconnectByJs(deviceId) {
      links.delete(deviceId)
      void scripted({ name: 'bluetooth.disconnect', details: deviceId })
    },
  }
  return { plugins: { vesmoroEspProv: plugin } }
}
export default bluetooth
