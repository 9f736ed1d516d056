/** Every build setting of the app, from the environment of `vite build` (see docs/operating.md). */
const env = import.meta.env

/** Origin of the service; without one the app speaks to the server that it came from. */
export const serviceOrigin = (env.VITE_SERVICE_ORIGIN || globalThis.location?.origin || '').replace(
  /\/+$/,
  '',
)
export const apiBaseUrl = serviceOrigin + '/chat'
export const clientAppVersion = env.APP_VERSION

/** The picture that leads to the support account in WeChat. */
export const supportQrImageUrl = env.VITE_SUPPORT_QR_URL || '/static/login/support-qr.png'
/** Makes the QR pictures of share cards from the query size, margin and data. Without it the app draws them. */
export const qrImageServiceUrl = env.VITE_QR_IMAGE_SERVICE_URL ?? ''
/** Where the filing numbers in the footer can be looked up. */
export const filingRecordPageUrl =
  env.VITE_FILING_RECORD_URL || 'https://www.beian.gov.cn/portal/registerSystemInfo'
export const icpFilingSiteUrl = env.VITE_ICP_FILING_URL || 'https://beian.miit.gov.cn/'
/** Apple's map, which takes the query ll and q. */
export const appleMapsUrl = env.VITE_APPLE_MAPS_URL || 'http://maps.apple.com/'

/** The host inside links to the Taobao app. */
export const taobaoLinkHost = env.VITE_TAOBAO_LINK_HOST || 'm.taobao.com'

const words = (setting: string) => setting.toLowerCase().split(' ').filter(Boolean)

/** What marks a submitted link as a marketplace's: host names, separated by spaces. */
export const marketplaceHosts = {
  XIANYU: words(env.VITE_XIANYU_HOSTS || 'goofish.com 2.taobao.com'),
  TAOBAO: words(env.VITE_TAOBAO_HOSTS || 'taobao.com tmall.com tb.cn'),
  XHS: words(env.VITE_XHS_HOSTS || 'xiaohongshu.com xhslink.com'),
  WEIDIAN: words(env.VITE_WEIDIAN_HOSTS || 'weidian.com koudai.com'),
}

/** How users reach the operator. */
export const support = {
  email: env.VITE_SUPPORT_EMAIL || 'help@quenvale.test',
  phone: env.VITE_SUPPORT_PHONE || '+86 400 000 0000',
  xiaohongshuQr: env.VITE_SUPPORT_XIAOHONGSHU_QR_URL || '/static/help/xiaohongshu-qr.png',
}
/** The company that runs the service. */
export const companyName = env.VITE_COMPANY_NAME || 'Quenvale'

/** The host app's id, sent with install reports. */
export const appId = env.VITE_APP_ID ?? ''
/** The global variable that the Live2D runtime's rendering library defines. */
export const live2dLibraryName = env.VITE_LIVE2D_LIBRARY || 'live2dLibrary'
/** The Tencent ads SDK's "action set id:secret key". Without them the SDK is not started. */
export const tencentAdsCredentials: Record<'android' | 'other', string> = {
  android: env.VITE_TENCENT_ADS_ANDROID ?? '',
  other: env.VITE_TENCENT_ADS_OTHER ?? '',
}

/** https URLs, separated by spaces, under which links lead into the app. */
export const universalLinkPrefixes = words(env.VITE_UNIVERSAL_LINKS ?? '')
