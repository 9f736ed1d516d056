import { nativePlugin } from './host'

export interface BleDeviceRecord {
  deviceId: string
  /** The advertised name. */
  name: string
  macAddress: string
}

export interface BleDeviceInfo {
  clientId: string
  macAddress: string
}

export interface WifiApRecord {
  ssid?: string
  /** In dBm. */
  rssi: number
  /** 0 = an open network. */
  auth: number
}

export type ProvisionFailureCode = 'WIFI_AUTH_ERROR' | 'NETWORK_NOT_FOUND' | 'DEVICE_NO_RESPONSE'
export type ProvisionStep = 'transfer' | 'connect' | 'register'
export type ProvisionStepStatus = 'pending' | 'active' | 'done' | 'failed'

export interface ProvisionProgress {
  step: ProvisionStep
  status: ProvisionStepStatus
}

/** `code` is a `ProvisionFailureCode` or one of the plugin's own. */
export type OnPluginError = (error?: { message?: string; code?: string }) => void

/**
 * Gives a hardware doll its Wi-Fi settings over Bluetooth LE. The operations are listed in their order of use; each
 * ends with exactly one callback, and none can be cancelled but the scan.
 */
export interface ProvisioningPlugin {
  isBluetoothEnabledByJs(): boolean
  /** Reports the devices whose name begins with `prefix`, and ends by itself within 15 seconds. */
  startScanByJs(
    prefix: string,
    onFound: (device: BleDeviceRecord) => void,
    onFinished: () => void,
    onError: OnPluginError,
  ): void
  /** May throw. */
  stopScanByJs(): void
  connectByJs(deviceId: string, onSuccess: () => void, onError: OnPluginError): void
  readDeviceInfoByJs(deviceId: string, onSuccess: (info: BleDeviceInfo) => void, onError: OnPluginError): void
  /** `pop` is the proof of possession that the service issues: a secret. */
  establishSecureSessionByJs(
    deviceId: string,
    pop: string,
    onSuccess: () => void,
    onError: OnPluginError,
  ): void
  scanWifiListByJs(
    deviceId: string,
    onSuccess: (networks: WifiApRecord[]) => void,
    onError: OnPluginError,
  ): void
  /** Succeeds once the device has joined the network. */
  sendWifiConfigByJs(
    deviceId: string,
    ssid: string,
    password: string,
    onProgress: (progress: ProvisionProgress) => void,
    onSuccess: () => void,
    onError: OnPluginError,
  ): void
  /** May throw. */
  disconnectByJs(deviceId: string): void
}

/** A browser has none. */
export const provisioningPlugin = () => nativePlugin<ProvisioningPlugin>('vesmoroEspProv')
