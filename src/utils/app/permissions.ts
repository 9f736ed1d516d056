import { readonly, shallowRef } from 'vue'
import { refusalOf } from '@/platform/host'
import {
  hasAppSettings,
  openAppSettings,
  permissionStatus,
  requestPermission,
  type PermissionName,
} from '@/platform/permissions'
import { askConfirm } from '@/shell/dialogs'
import { t } from '@/texts'

const banner = shallowRef<{ title: string; reason: string } | null>(null)
/** The banner that explains a permission while the system's prompt is open. */
export const permissionBanner = readonly(banner)
let timer: ReturnType<typeof setTimeout> | undefined

export function showPermissionBanner(title: string, reason: string) {
  clearTimeout(timer)
  banner.value = { title, reason }
  timer = setTimeout(hidePermissionBanner, 15_000)
}

export function hidePermissionBanner() {
  clearTimeout(timer)
  banner.value = null
}

/** Says what does not work without a permission, and offers the system settings. */
export async function explainDenial(name: PermissionName | 'album') {
  const go = await askConfirm({
    title: t('permission.title'),
    content: t(`permission.${name}Denied`),
    showCancel: hasAppSettings(),
    confirmText: t(hasAppSettings() ? 'permission.goSettings' : 'common.confirm'),
  })
  if (go) openAppSettings()
}

/**
 * Call when the microphone or the camera did not open. If that is because the user has refused it, explains so and
 * returns true. Only iOS and HarmonyOS come this far, because they do not tell the permission beforehand.
 */
export function explainIfDenied(name: PermissionName, error: unknown): boolean {
  const isDenied = refusalOf(error) === 'denied'
  if (isDenied) void explainDenial(name)
  return isDenied
}

/** Requests a permission; true when granted. If it is permanently denied, offers to open the system settings. */
export async function ensurePermission(name: PermissionName): Promise<boolean> {
  const status = await permissionStatus(name)
  if (status === 'granted') return true
  if (status === 'denied') {
    await explainDenial(name)
    return false
  }
  showPermissionBanner(t(`permission.${name}Title`), t(`permission.${name}Reason`))
  try {
    return await requestPermission(name)
  } finally {
    hidePermissionBanner()
  }
}
