import { reactive, readonly, watch } from 'vue'
import { api } from '@/api'
import type { AppUpdateInfo } from '@/api/modules/user'
import { openExternal } from '@/platform/external'
import { packageInstaller, type PackageInstaller } from '@/platform/installer'
import { describeError } from '@/platform/log'
import { readStorage, removeStorage, writeStorage } from '@/platform/storage'
import { withLoading } from '@/shell/loading'
import { showToast } from '@/shell/toast'
import { parseFlagValue } from '@/store/user'
import { t } from '@/texts'
import { getAppInfo } from './app-info'

/** 1 when a is newer than b, -1 when it is older; 2.10 is newer than 2.9, and 2.2 is 2.2.0. */
export function compareVersions(a: string, b: string): 1 | 0 | -1 {
  const [left, right] = [a, b].map(version => version.split('.').map(piece => Number(piece) || 0))
  for (let i = 0; i < Math.max(left.length, right.length); i++) {
    const difference = (left[i] ?? 0) - (right[i] ?? 0)
    if (difference) return difference > 0 ? 1 : -1
  }
  return 0
}

export const updateVersionOf = (info: AppUpdateInfo): string =>
  (info.latestVersion || info.versionName || info.version || '').trim().replace(/^v/i, '')

/** The notes as separate points, without their bullets. */
export const releaseItems = (notes = ''): string[] =>
  notes
    .split(/\r?\n|；|;/)
    .map(item => item.replace(/^[\s\-•·]+/, '').trim())
    .filter(Boolean)

// ---- the check: one request a launch ------------------------------------------------------------------

let requested = false
let dismissed = false
let cached: AppUpdateInfo | null = null

async function fetchUpdate(): Promise<AppUpdateInfo | null> {
  const app = getAppInfo()
  const { data } = await api.user.getAppUpdtaInfo(app)
  if (!data || !parseFlagValue(data.hasUpdate)) return null
  const { minSupportedVersion: oldest } = data
  const tooOld = !!oldest && compareVersions(app.appVersion, oldest) < 0
  return (cached = { ...data, forceUpdate: parseFlagValue(data.forceUpdate) || tooOld })
}

function skipUpdateVersion(info: AppUpdateInfo) {
  const version = updateVersionOf(info)
  if (!version) return
  writeStorage('skippedUpdateVersion', version)
  dismissed = true
}

const isUpdateVersionSkipped = (info: AppUpdateInfo): boolean =>
  !!updateVersionOf(info) && updateVersionOf(info) === readStorage('skippedUpdateVersion')

/** No more update prompts until the app starts again. */
export const dismissUpdateForLaunch = () => void (dismissed = true)

/**
 * The update to offer automatically, if any. Only the first call of a launch sends a request; later ones return its
 * cached result.
 */
export async function checkAppUpdate(): Promise<AppUpdateInfo | null> {
  if (dismissed) return null
  if (requested) return cached
  requested = true
  const info = await fetchUpdate().catch(() => null)
  if (!info || info.forceUpdate || !isUpdateVersionSkipped(info)) return info
  dismissed = true
  return null
}

/** The check on the user's request; it overrides an earlier "later" or "skip". */
export async function checkAppUpdateNow(): Promise<AppUpdateInfo | null> {
  const info = await fetchUpdate()
  if (info) {
    requested = true
    dismissed = false
    removeStorage('skippedUpdateVersion')
  }
  return info
}

// ---- the dialog ---------------------------------------------------------------------------------------

const dialog = reactive({
  updateInfo: null as AppUpdateInfo | null,
  isDownloading: false,
  /** Null while the size of the package is unknown. */
  downloadPercent: null as number | null,
})
/** The state of `UpdateDialog`. */
export const updateDialog = readonly(dialog)

/** Resolves when the user closes the dialog: never for a forced update. */
function showAppUpdate(info: AppUpdateInfo): Promise<void> {
  dialog.updateInfo = info
  return new Promise(resolve => {
    const stop = watch(
      () => !dialog.updateInfo,
      () => {
        stop()
        resolve()
      },
    )
  })
}

/** The automatic check, with its dialog. */
export async function offerAppUpdate(): Promise<void> {
  const info = await checkAppUpdate()
  if (info) await showAppUpdate(info)
}

let checking = false
/** The check that the user starts in the settings; true when there is an update, which shows at once. */
export async function handleCheckUpdate(): Promise<boolean> {
  if (checking) return false
  checking = true
  try {
    const info = await withLoading(t('version.检查更新中'), checkAppUpdateNow())
    if (info) void showAppUpdate(info)
    else showToast(t('version.已是最新版本'))
    return !!info
  } catch {
    showToast(t('version.检查更新失败'), { icon: 'error' })
    return false
  } finally {
    checking = false
  }
}

export function handleCloseUpdate() {
  dismissUpdateForLaunch()
  dialog.updateInfo = null
}

export function handleSkipUpdate() {
  skipUpdateVersion(dialog.updateInfo!)
  handleCloseUpdate()
}

const stallTime = 120_000

/** Rejects also when nothing has arrived for `stallTime`. */
function downloadPackage(installer: PackageInstaller, url: string): Promise<string> {
  let timer: ReturnType<typeof setTimeout>
  return new Promise<string>((resolve, reject) => {
    function awaitMore() {
      clearTimeout(timer)
      timer = setTimeout(reject, stallTime, new Error('the download has stalled'))
    }
    awaitMore()
    const onProgress = (loaded: number, total: number) => {
      awaitMore()
      dialog.downloadPercent = total > 0 ? Math.floor((loaded / total) * 100) : null
    }
    installer.download(url, onProgress).then(resolve, reject)
  }).finally(() => clearTimeout(timer))
}

export async function handleDoUpdate() {
  const info = dialog.updateInfo
  if (!info || dialog.isDownloading) return
  const installer = packageInstaller()
  if (!installer) {
    const fail = () => showToast(t('version.商店没有打开'), { icon: 'error' })
    if (!openExternal(info.storeUrl || info.downloadUrl || '', fail)) fail()
    return
  }
  Object.assign(dialog, { isDownloading: true, downloadPercent: 0 })
  let failure = 'version.下载失败'
  try {
    const path = await downloadPackage(installer, info.downloadUrl ?? '')
    failure = 'version.安装失败'
    // Installs only a file that matches the service's digest.
    if (
      !info.packageSha256 ||
      (await installer.sha256(path)).toLowerCase() !== info.packageSha256.toLowerCase()
    ) {
      await installer.remove(path)
      throw new Error('the package does not match its digest')
    }
    dialog.isDownloading = false // the user may leave the system's installer and come back
    await installer.install(path)
  } catch (error) {
    console.warn('[update]', describeError(error))
    showToast(t(failure), { icon: 'error' })
  } finally {
    dialog.isDownloading = false
  }
}
