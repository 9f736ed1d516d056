import { readonly, shallowRef } from 'vue'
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

/** Requests a permission; true when granted. If it is permanently denied, offers to open the system settings. */
export async function ensurePermission(name: PermissionName): Promise<boolean> {
  const status = await permissionStatus(name)
  if (status === 'granted') return true
  if (status === 'denied') {
    const go = await askConfirm({
      title: t('permission.title'),
      content: t(`permission.${name}Denied`),
      showCancel: hasAppSettings(),
      confirmText: t(hasAppSettings() ? 'permission.goSettings' : 'common.confirm'),
    })
    if (go) openAppSettings()
    return false
  }
  showPermissionBanner(t(`permission.${name}Title`), t(`permission.${name}Reason`))
  try {
    return await requestPermission(name)
  } finally {
    hidePermissionBanner()
  }
}
