import { api } from '@/api'
import type { TencentAttributionReport } from '@/api/modules/marketing'
import { tencentAdsCredentials } from '@/config'
import { getAppInfo } from '@/features/update/app-info'
import { oaidPlugin, tencentActionPlugin, type TencentActionPlugin } from '@/platform/advertising'
import { describeError } from '@/platform/log'
import { parseJson, readList, readObject } from '@/utils/format/values'
import { attributionWindow, md5Hex, resultOf, trySdk, type ReportOptions } from './reporting'

const attempts = attributionWindow('tencentCaid')

/** Set once the SDK runs. */
let sdk: TencentActionPlugin | undefined

export function initTencentAction() {
  const plugin = tencentActionPlugin()
  sdk ??= trySdk(() => {
    if (!plugin?.isAvailable()) return
    const { android, other } = tencentAdsCredentials
    const [actionSetId, secretKey] = (getAppInfo().platform === 'ANDROID' ? android : other).split(':')
    if (!actionSetId || !secretKey) return // not set
    plugin.initSdk(actionSetId, secretKey)
    plugin.start()
    return plugin
  })
}

export function logTencentAction(name: string, parameters: Record<string, unknown> = {}) {
  if (sdk) trySdk(() => sdk?.logAction(name, parameters))
  else console.info('[gdt] SDK 未就绪，丢弃行为:', name)
}

function extractCaidList(json: unknown): string[] {
  const { data } = readObject(json)
  return readList((typeof data === 'string' ? parseJson(data) : data) as unknown[])
    .map(entry => String(readObject(entry).value ?? '').trim())
    .filter(Boolean)
}

/** The SDK fetches its ids in the first seconds after its start. */
async function awaitCaids(): Promise<string[]> {
  if (!sdk) return []
  for (let waited = 0; ; waited += 1500) {
    const caids = extractCaidList(trySdk(() => sdk?.getIdsJson()))
    if (caids.length || waited >= 15_000) return caids
    await new Promise(resolve => setTimeout(resolve, 1500))
  }
}

async function collectReport(): Promise<TencentAttributionReport | undefined> {
  const { platform, deviceId } = getAppInfo()
  if (platform === 'IOS') {
    const caids = await awaitCaids()
    if (caids.length) return { platform, idfv: deviceId || undefined, caidList: caids }
    if (deviceId) return { platform, idfv: deviceId }
  } else if (platform === 'ANDROID' || platform === 'HARMONY') {
    const plugin = oaidPlugin()
    const oaid = plugin && (await new Promise<string>(resolve => plugin.getOaid(resolve)))?.trim()
    if (oaid) return { platform, oaidMd5: md5Hex(oaid).toUpperCase() }
  }
}

export async function runTencentAttribution({ force, noAuth }: ReportOptions) {
  if (!force && !attempts.isDue()) return
  try {
    const report = await collectReport()
    if (!report) return
    attempts.noteAttempt()
    const result = resultOf(await api.marketing.reportTencentAttribution(report, { noAuth }))
    const isMatched = (typeof result === 'object' ? result.matched : result) === true
    // A match by the vendor id alone is weak: a later launch tries again with the SDK's ids.
    if (isMatched && (report.caidList || report.oaidMd5)) attempts.noteMatch()
  } catch (error) {
    console.warn('[attribution] the Tencent report failed', describeError(error))
  }
}
