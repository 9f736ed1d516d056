import { getOsName, host, isAndroidPlatform, nativePlugin } from './host'

export type PermissionName = 'record' | 'camera' | 'bluetooth'
export type PermissionStatus = 'granted' | 'denied' | 'prompt'

/** Runtime permissions as an Android host offers them. */
interface PermissionPlugin {
  status(permission: string): Promise<PermissionStatus>
  /** True when the user allows it. */
  request(permission: string): Promise<boolean>
}

const androidNames = {
  record: 'android.permission.RECORD_AUDIO',
  camera: 'android.permission.CAMERA',
  // Android requires the location permission for a Bluetooth scan.
  bluetooth: 'android.permission.ACCESS_FINE_LOCATION',
}
const browserNames = { record: 'microphone', camera: 'camera' } as const

const plugin = () => (isAndroidPlatform() ? nativePlugin<PermissionPlugin>('permissions') : undefined)

export async function permissionStatus(name: PermissionName): Promise<PermissionStatus> {
  try {
    const phone = plugin()
    if (phone) return await phone.status(androidNames[name])
    // iOS and Harmony prompt by themselves when the feature is used, and so does a browser for Bluetooth.
    if (name === 'bluetooth' || ['ios', 'harmony'].includes(getOsName())) return 'granted'
    return (await navigator.permissions?.query({ name: browserNames[name] }))?.state ?? 'prompt'
  } catch {
    return 'prompt'
  }
}

/** Shows the system's prompt; true when granted. */
export async function requestPermission(name: PermissionName): Promise<boolean> {
  try {
    const phone = plugin()
    if (phone) return await phone.request(androidNames[name])
    const media = await navigator.mediaDevices.getUserMedia(
      name === 'record' ? { audio: true } : { video: true },
    )
    for (const track of media.getTracks()) track.stop()
    return true
  } catch {
    return false
  }
}

/** The app's page in the system settings; a browser has none. */
export const hasAppSettings = () => !!host().openSettings
export const openAppSettings = () => host().openSettings?.()
