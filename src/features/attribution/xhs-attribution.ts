import { api } from '@/api'
import type { XhsAttributionReport } from '@/api/modules/marketing'
import { appId } from '@/config'
import { getAppInfo } from '@/features/update/app-info'
import { trackingPlugin, xhsAttributionPlugin } from '@/platform/advertising'
import { describeError } from '@/platform/log'
import { attributionWindow, md5Hex, resultOf, trySdk, type ReportOptions } from './reporting'

const attempts = attributionWindow('xhsAttribution')

/** What the callback is given within 1200 ms, else undefined. */
const answerOf = <T>(ask: (answer: (value?: T) => void, fail: (error: unknown) => void) => void) =>
  new Promise<T | undefined>((resolve, reject) => {
    setTimeout(resolve, 1200)
    ask(resolve, reject)
  }).catch(error => void console.warn('[attribution] an identifier is unreadable', describeError(error)))

/** An id made of the times at which the system was installed, last updated and started. */
function readXhsPaid(): string | undefined {
  const createdAt = (path: string) => {
    const seconds = trySdk(() => trackingPlugin()?.getFileCreationTime(path))
    return seconds ? seconds.toFixed(6) : ''
  }
  const init = createdAt('/private/var/mobile')
  const update = createdAt('/var/mobile/Library/UserConfigurationProfiles/PublicInfo/MCMeta.plist')
  const boot = Math.floor(trySdk(() => xhsAttributionPlugin()?.getBootTime()) ?? 0)
  if (update) return [init, update, String(boot || '')].map(part => part && md5Hex(part)).join('-')
}

/** Shows the system's tracking prompt if the user has not answered it yet. */
async function readIdfa(): Promise<string> {
  const tracking = trackingPlugin()
  if (!tracking) return ''
  if (trySdk(() => tracking.getAuthorizationStatus()) === 0)
    await answerOf(answer => tracking.requestAuthorization(answer))
  const id = trySdk(() => tracking.getAdvertisingId()) ?? ''
  return /^[0-]*$/.test(id) ? '' : id
}

async function collectXhsIdentifiers(): Promise<XhsAttributionReport> {
  const { platform, deviceId, deviceModel, osVersion } = getAppInfo()
  const device = { platform, appId, deviceModel, osVersion }
  if (platform === 'ANDROID' && deviceId) return { ...device, androidIdMd5: md5Hex(deviceId) }
  if (platform !== 'IOS') return device

  const plugin = xhsAttributionPlugin()
  const ids = plugin && (await answerOf<{ caid1Md5?: string }>((...ends) => plugin.getIdentifiers(...ends)))
  const idfa = await readIdfa()
  return {
    ...device,
    paid: readXhsPaid(),
    caid1Md5: ids?.caid1Md5 ? String(ids.caid1Md5).toUpperCase() : undefined,
    idfv: deviceId,
    idfaMd5: idfa ? md5Hex(idfa) : undefined,
  }
}

export async function runXhsAttribution({ force, noAuth }: ReportOptions) {
  if (!force && !attempts.isDue()) return
  try {
    const report = await collectXhsIdentifiers()
    attempts.noteAttempt()
    const result = resultOf(await api.marketing.reportXhsAttribution(report, { noAuth }))
    if (typeof result === 'object' && result.matched) attempts.noteMatch()
  } catch (error) {
    console.warn('小红书归因上报失败:', describeError(error))
  }
}
