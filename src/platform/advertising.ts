/** The advertising SDKs and device identifiers that a host may offer for install attribution. */
import { nativePlugin } from './host'

export interface TencentActionPlugin {
  isAvailable(): boolean
  initSdk(actionSetId: string, secretKey: string): void
  start(): void
  logAction(action: string, parameters: Record<string, unknown>): void
  /** JSON of a record whose `data` is a list of `{ value }`, or that list as JSON. Empty until the SDK has ids. */
  getIdsJson(): string
}

export interface OaidPlugin {
  /** Answers with '' where the phone has no such id. */
  getOaid(callback: (oaid: string) => void): void
}

export interface JuliangConvertPlugin {
  isAvailable(): boolean
  start(userUniqueId: string, enableLog: boolean): boolean
  setUserUniqueId(userId: string): void
  analyseDeeplink(url: string): void
  getClickId(): string
  getDeviceId(): Promise<string>
  getPackageName(): string
  logRegister(method: string, success: boolean): void
  logPurchase(
    contentType: string,
    contentName: string,
    contentId: string,
    contentNumber: number,
    paymentChannel: string,
    currency: string,
    success: boolean,
    amountCents: number,
  ): void
}

export interface XhsAttributionPlugin {
  getIdentifiers(onSuccess: (ids: { caid1Md5?: string }) => void, onFailure: (error: unknown) => void): void
  /** In seconds since the epoch. */
  getBootTime(): number
}

/** What iOS itself offers for tracking. */
export interface TrackingPlugin {
  /** 0 until the user has answered the system's prompt. */
  getAuthorizationStatus(): number
  requestAuthorization(onAnswer: () => void): void
  /** All zeros unless the user allows tracking. */
  getAdvertisingId(): string
  /** In seconds since the epoch; 0 when the file cannot be read. */
  getFileCreationTime(path: string): number
}

export const tencentActionPlugin = () => nativePlugin<TencentActionPlugin>('vesmoroTencentAction')
export const oaidPlugin = () => nativePlugin<OaidPlugin>('vesmoroOaid')
export const juliangConvertPlugin = () => nativePlugin<JuliangConvertPlugin>('vesmoroJuliangConvert')
export const xhsAttributionPlugin = () => nativePlugin<XhsAttributionPlugin>('xhsAttributionPlugin')
export const trackingPlugin = () => nativePlugin<TrackingPlugin>('tracking')
