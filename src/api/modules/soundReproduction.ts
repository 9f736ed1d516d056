import { apiBaseUrl } from '@/config'
import {
  call,
  download,
  listCall,
  pageCall,
  transcribe,
  upload,
  uploadImage,
  type Id,
  type LocalFile,
} from '../call'
import { readAccessToken, withQuery } from '../http'
import type { GeneratedText } from './agent'
import type {
  CloneDetail,
  DollSong,
  MixPayload,
  MixVoice,
  SongDraft,
  VoiceDesignPreview,
  VoiceSlot,
} from './voice-studio'

export type PaymentBlockReason = 'REAL_NAME' | 'GUARDIAN_CONSENT'

/** The account's identity record. Dates are texts or milliseconds. */
export interface IdentityAuthStatus {
  verified?: boolean
  /** Of a submission that is not verified: 0 is under review, 2 is rejected. */
  status?: number
  /** 2 is an overseas identity. */
  regionType?: number
  rejectReason?: string
  /** As long as the name, with "*" for each hidden character. */
  realNameMasked?: string
  birthday?: string | number
  /** Anything but "ADULT" is a minor's tier. */
  ageTier?: string
  ageConfirmed?: boolean
  minor?: boolean
  under14?: boolean
  /** A guardian must be registered. */
  guardianRequired?: boolean
  /** The guardian must also consent. */
  guardianConsentRequired?: boolean
  guardianConsent?: {
    guardianNameMasked?: string
    guardianPhoneMasked?: string
    consentTime?: string | number
  } | null
  /** Only an explicit false locks a change of the identity. */
  reauthAllowed?: boolean
  reauthNextAvailableAt?: string | number
  reauthIntervalDays?: number
  /** Only an explicit false blocks paying. */
  paymentEligible?: boolean
  paymentBlockReason?: PaymentBlockReason | null
}

export interface MainlandIdentity {
  realName: string
  idCard: string
  /** With the dialling code. */
  mobile: string
  mobileCaptcha: string
}

export interface GuardianConsent {
  guardianName: string
  guardianIdNo: string
  guardianPhone: string
  mobileCaptcha: string
  relation?: 'father' | 'mother' | 'other'
}

export interface OverseasIdentity {
  /** The region's name as it was shown or typed, not its code. */
  countryRegion: string
  realName: string
  documentNo: string
  frontImageUrl: string
  backImageUrl: string
}

export type PayChannelKey = 'WX' | 'ALI' | 'APPLE'
/** The channels that pay an order in another app. */
export type WalletChannel = Exclude<PayChannelKey, 'APPLE'>

/** What a prepay order buys: a tile pack, a professional or standard voice slot, or a custom doll. */
export type PrepayGoods =
  | { bizType: 'WATILE'; productId: string }
  | { bizType: 'WAVEYOUN' | 'WAVEYOUN1' }
  | { bizType: 'OC'; orderId: string }

type WechatField = 'appId' | 'nonceStr' | 'partnerId' | 'prepayId' | 'timeStamp' | 'sign'
/** The fields may also come in lower case. */
export type WechatPrepay = { orderId?: string } & Partial<
  Record<WechatField | Lowercase<WechatField> | 'packageValue' | 'package', string | number>
>

/** Any other text means that the order is not settled yet. */
export type PayOrderStatus = 'SUCCESS' | 'FAIL' | 'CLOSED' | 'PAY_AMOUNT_MISMATCH' | (string & {})

export const soundReproduction = {
  getUserVoice: pageCall<VoiceSlot>()('GET /userVoice'),
  postuserVoiceName: call<void, { id: Id; name: string }>()('POST /userVoice/name'),
  /** Contains the token: never log it. */
  voiceUrl: (objectPath: string) =>
    withQuery(`${apiBaseUrl}/oss/voice/stream`, { objectPath, token: readAccessToken() }),
  getvoiceLink: download('GET /oss/voice/stream', (objectPath: string) => ({ objectPath })),
  getImgLink: download('GET /oss/image', (objectPath: string) => ({ objectPath })),

  getVerified: call<boolean>()('GET /user/verified'),
  postVerified: call<void, MainlandIdentity>({ secretResponse: true })('POST /user/verified'),
  getIdentityStatus: call<IdentityAuthStatus | null>()('GET /user/identity-auth/status'),
  reVerifyIdentity: call<void, MainlandIdentity>({ secretResponse: true })(
    'POST /user/identity-auth/re-verify',
  ),
  submitGuardianConsent: call<void, GuardianConsent>({ secretResponse: true })(
    'POST /user/identity-auth/guardian-consent',
  ),
  submitOverseasIdentity: call<void, OverseasIdentity>({ secretResponse: true })(
    'POST /user/identity-auth/overseas',
  ),
  uploadIdentityImage: uploadImage('POST /user/identity-auth/image'),

  /** Starts a clone from a recording or a chosen file; the result waits for `confirmClone`. */
  uploadClone: upload<void>()('POST /userVoice', (file: LocalFile, voiceId: Id, recorded: boolean) => ({
    file,
    fields: { id: voiceId, type: recorded ? 1 : 0, deferSave: 1 },
  })),
  getCloneDetail: call<CloneDetail | null>()('GET /userVoice/clone/{voiceId}'),
  confirmClone: call<void>()('POST /userVoice/clone/{voiceId}/confirm'),
  discardClone: call<void>({ asksLogin: false })('POST /userVoice/clone/{voiceId}/discard'),

  voiceDesign: call<VoiceDesignPreview | null, { prompt: string; previewText: string }>({
    isRepeatable: true,
  })('POST /userVoice/design'),
  describeVoice: call<GeneratedText | null>({ isRepeatable: true })(
    'POST /userVoice/design/describe',
    (text: string) => ({ text }),
  ),
  transcribeDesignAudio: transcribe('POST /userVoice/design/transcribe'),
  confirmVoiceDesign: call<void, { id: Id; voiceId: string }>()('POST /userVoice/design/confirm'),

  getMixVoices: listCall<MixVoice>()('GET /userVoice/mix/voices'),
  getMixLimit: call<number>()('GET /userVoice/mix/limit'),
  getMixSaveSlotLimit: call<number>()('GET /userVoice/mix/save-slot/limit'),
  mixPreview: call<{ previewUrl?: string } | null, MixPayload & { previewText: string }>({
    isRepeatable: true,
  })('POST /userVoice/mix/preview'),
  saveMix: call<void, MixPayload>()('POST /userVoice/mix'),

  getUserVoiceSong: pageCall<DollSong>()('GET /userVoice/song'),
  songUpload: upload<string>({ isRepeatable: true })(
    'POST /userVoice/song/upload',
    (file: LocalFile, song: { songName: string; ttsModelId: Id; ttsVoiceId: Id }) => ({ file, fields: song }),
  ),
  postUserVoiceSong: call<void, SongDraft>()('POST /userVoice/song'),
  postuserSongName: call<void, { id: Id; songName: string }>()('PUT /userVoice/song/name'),
  deleteUserVoiceSong: call<void>()('DELETE /userVoice/song/{songId}'),
  songFusion: call<void>()('POST /userVoice/song/{songId}/fusion'),
  fusionRemainCount: call<number>()('GET /userVoice/song/fusion/remainCount'),

  getVoicePrice: call<number>()('GET /userVoice/price'),
  postUserVoiceOrder: call()('POST /userVoice/order'),
  getAuserVoiceOrderId: call<number>()('GET /userVoice/order/{voiceId}'),
  prepay: call<WechatPrepay, PrepayGoods & { amount: number; payType: 'APP'; openId: ''; desc: string }>({
    isRepeatable: true,
  })('POST /payment/wx/prepay'),
  prepayStatus: call<PayOrderStatus>({ isRead: true })('POST /payment/wx/order/{orderId}/status', () => ({})),
  alipayAppPrepay: call<
    { orderId?: string; orderStr?: string },
    PrepayGoods & { amount: number; subject: string }
  >({ isRepeatable: true })('POST /payment/alipay/app/prepay'),
  alipayOrderStatus: call<PayOrderStatus>({ isRead: true })(
    'POST /payment/alipay/order/{orderId}/status',
    () => ({}),
  ),
  appleVerify: call<{ granted?: boolean } | null>({ asksLogin: false })(
    'POST /payment/apple/verify',
    (transactionId: string) => ({ transactionId }),
  ),
  wechatLogin: call()('POST /wechat/login'),
}
