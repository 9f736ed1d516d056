import type {
  BleDeviceInfo,
  BleDeviceRecord,
  OnPluginError,
  ProvisioningPlugin,
  ProvisionProgress,
  WifiApRecord,
} from '@/platform/provisioning'

export interface WifiCredentials {
  ssid: string
  password: string
}

export class ProvisionError extends Error {
  constructor(
    message: string,
    /** A `ProvisionFailureCode` or one of the plugin's own. */
    readonly code = 'DEVICE_NO_RESPONSE',
  ) {
    super(message)
  }
}

/** The first callback or the time-out settles the promise. The operation itself goes on in the plugin. */
function callPlugin<Result = void>(
  name: string,
  timeout: number,
  operation: (onSuccess: (result: Result) => void, onError: OnPluginError) => void,
  fallbackMessage = 'esp-prov error',
): Promise<Result> {
  let timer: ReturnType<typeof setTimeout>
  return new Promise<Result>((resolve, reject) => {
    timer = setTimeout(() => reject(new ProvisionError(`${name} timeout`)), timeout)
    operation(resolve, error =>
      reject(new ProvisionError(error?.message || fallbackMessage, error?.code || undefined)),
    )
  }).finally(() => clearTimeout(timer))
}

function ignoreFailure(operation: () => void) {
  try {
    operation()
  } catch {
    // There was nothing to stop.
  }
}

export type EspBleProvisioner = ReturnType<typeof createProvisioner>

/** The plugin's operations as promises with time-outs. At most one device stays connected, until `release`. */
export function createProvisioner(plugin: ProvisioningPlugin) {
  let connected: string | undefined
  /** The connection attempt that a caller still waits for. */
  let attempt: { deviceId: string } | undefined
  let hasScanned = false

  const stopScan = () => ignoreFailure(() => plugin.stopScanByJs())
  const drop = (deviceId: string) => ignoreFailure(() => plugin.disconnectByJs(deviceId))

  function disconnect() {
    if (connected) drop(connected)
    connected = attempt = undefined
  }

  async function connect(deviceId: string) {
    if (connected !== deviceId) disconnect()
    const own = (attempt = { deviceId })
    try {
      await callPlugin('connect', 9000, (onSuccess, onError) => {
        const onConnected = () => {
          if (attempt?.deviceId === deviceId) connected = deviceId
          else if (connected !== deviceId) drop(deviceId) // too late: nobody takes it over
          onSuccess()
        }
        plugin.connectByJs(deviceId, onConnected, onError)
      })
    } finally {
      if (attempt === own) attempt = undefined
    }
  }

  return {
    /** A scan error counts as the end of the scan. Devices are still reported after a time-out. */
    startScan(onDeviceFound: (device: BleDeviceRecord) => void) {
      hasScanned = true
      return callPlugin('scan', 15_000, onEnd =>
        plugin.startScanByJs('Vesmoro_', onDeviceFound, onEnd, () => onEnd()),
      )
    },
    /** Ask after a scan: before the radio's first use, iOS does not know. */
    isBluetoothOff() {
      try {
        return plugin.isBluetoothEnabledByJs() === false
      } catch {
        return false
      }
    },
    stopScan,
    connect,
    readDeviceInfo: (deviceId: string) =>
      callPlugin<BleDeviceInfo>('read device info', 5000, (...callbacks) =>
        plugin.readDeviceInfoByJs(deviceId, ...callbacks),
      ),
    establishSecureSession: (deviceId: string, pop: string) =>
      callPlugin('secure session', 28_000, (...callbacks) =>
        plugin.establishSecureSessionByJs(deviceId, pop, ...callbacks),
      ),
    /** Any failure gives an empty list. */
    scanWifiList: (deviceId: string) =>
      callPlugin<WifiApRecord[]>('wifi scan', 20_000, (...callbacks) =>
        plugin.scanWifiListByJs(deviceId, ...callbacks),
      ).then(
        networks => (Array.isArray(networks) ? networks : []),
        () => [],
      ),
    sendWifiConfig: (
      deviceId: string,
      { ssid, password }: WifiCredentials,
      onProgress: (progress: ProvisionProgress) => void,
    ) =>
      callPlugin(
        'provisioning',
        60_000,
        (...callbacks) => plugin.sendWifiConfigByJs(deviceId, ssid, password, onProgress, ...callbacks),
        'provisioning failed',
      ),
    /** Stops the scan and disconnects. The session can be used again afterwards. */
    release() {
      // iOS asks for the Bluetooth permission at the first use of the radio, so an unused session leaves it alone.
      if (hasScanned) stopScan()
      hasScanned = false
      disconnect()
    },
  }
}

/** All that may be logged of a failure: the plugin's message could quote the proof of possession or the password. */
export const failureCode = (error: unknown): string =>
  error instanceof ProvisionError ? error.code : 'DEVICE_NO_RESPONSE'
