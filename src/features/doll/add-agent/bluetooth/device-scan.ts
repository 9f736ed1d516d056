import { getCurrentScope, onScopeDispose, proxyRefs, ref, shallowRef } from 'vue'
import { api } from '@/api'
import { describeError } from '@/platform/log'
import type { BleDeviceRecord } from '@/platform/provisioning'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { exclusive } from '@/utils/async/exclusive'
import { failureCode, ProvisionError, type EspBleProvisioner } from './provisioner'

const log = (...details: unknown[]) => console.info('[ble-provisioning]', ...details)

/** Finds devices, and opens a secure session with the selected one. It starts to scan at once. */
export function useDeviceScan(session: EspBleProvisioner, onReady: (device: BleDeviceRecord) => void) {
  const scope = getCurrentScope()!
  const devices = ref<BleDeviceRecord[]>([])
  const selected = shallowRef<BleDeviceRecord>()
  const scanning = ref(false)
  const isBluetoothOff = ref(false)
  const connecting = ref(false)

  function add(device: BleDeviceRecord) {
    if (device.deviceId && !devices.value.some(({ deviceId }) => deviceId === device.deviceId))
      devices.value.push(device)
  }

  const start = exclusive(scanning, async () => {
    devices.value = []
    selected.value = undefined
    try {
      await session.startScan(add)
    } catch (error) {
      console.warn('[ble-provisioning] scan failed:', describeError(error))
      devices.value = []
    }
    isBluetoothOff.value = !devices.value.length && session.isBluetoothOff()
  })

  /** Stops between two stages when the user has left the step. */
  async function handshake(device: BleDeviceRecord) {
    const { deviceId } = device
    log('connecting')
    await session.connect(deviceId)
    if (!scope.active) return
    const { clientId, macAddress } = await session.readDeviceInfo(deviceId)
    if (!scope.active) return
    log('authorizing', { clientId, macAddress })
    const { pop } = await api.deviceProvisioning.authorizeDevice({ clientId, macAddress })
    if (!scope.active || !pop) return
    log('opening the secure session')
    await session.establishSecureSession(deviceId, pop)
    if (scope.active) onReady({ ...device, macAddress })
  }

  const connect = exclusive(connecting, async () => {
    if (!selected.value) return
    try {
      await handshake(selected.value)
    } catch (error) {
      console.warn('[ble-provisioning] handshake failed:', failureCode(error))
      const timedOut = error instanceof ProvisionError && error.message.includes('timeout')
      const fallback = t(timedOut ? 'addAgentBle.reasonDeviceDesc' : 'addAgentBle.reasonDeviceTitle')
      if (scope.active) showFailure(error, fallback)
    }
  })

  void start()
  onScopeDispose(session.stopScan)
  return proxyRefs({ devices, selected, scanning, isBluetoothOff, connecting, start, connect })
}
