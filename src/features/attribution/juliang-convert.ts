import { api } from '@/api'
import { getAppInfo } from '@/features/update/app-info'
import { juliangConvertPlugin, type JuliangConvertPlugin } from '@/platform/advertising'
import { describeError } from '@/platform/log'
import { userStore } from '@/store/user'
import { trySdk, type ReportOptions } from './reporting'

export type RegisterMethod = 'phone' | 'email' | 'username' | 'third_party'

export interface PurchaseDetails {
  contentType: 'member' | 'wa_recharge' | 'voice_clone'
  paymentChannel: 'applepay' | 'wechat'
}

/** Set once the SDK runs; until then every event is dropped. */
let sdk: JuliangConvertPlugin | undefined

function storedUserId() {
  const { userId, id, uid } = userStore.state.userInfo
  return String(userId ?? id ?? uid ?? '').trim()
}

/** True only for the call that starts the SDK. */
export function startJuliangConvert(): boolean {
  if (sdk) return false
  const plugin = juliangConvertPlugin()
  if (trySdk(() => plugin?.isAvailable() && plugin.start(storedUserId(), true)) === true) sdk = plugin
  return !!sdk
}

export function setJuliangUserId() {
  const userId = storedUserId()
  if (userId) trySdk(() => sdk?.setUserUniqueId(userId))
}

export function analyseJuliangDeeplink(url: string) {
  if (url) trySdk(() => sdk?.analyseDeeplink(url))
}

export const logJuliangRegister = (method: RegisterMethod) => trySdk(() => sdk?.logRegister(method, true))

export const logJuliangPurchase = (
  cents: number,
  orderId: string,
  { contentType, paymentChannel }: PurchaseDetails,
) => trySdk(() => sdk?.logPurchase(contentType, '', orderId, 1, paymentChannel, 'CNY', true, cents))

/** Has no window: every launch and sign-in is reported. */
export async function runJuliangAttribution({ noAuth }: ReportOptions = {}) {
  try {
    const deviceId = await sdk?.getDeviceId()
    if (!sdk || !deviceId) return
    const report = {
      platform: getAppInfo().platform,
      deviceId,
      packageName: sdk.getPackageName(),
      activeTime: Date.now(),
      clickId: trySdk(() => sdk?.getClickId()) || undefined,
    }
    await api.marketing.reportJuliangAttribution(report, { noAuth })
  } catch (error) {
    console.warn('[attribution] the Ocean Engine report failed', describeError(error))
  }
}
