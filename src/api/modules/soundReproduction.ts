/*
 * Gathers the calls behind the voice pages: voice slots, identity checks, cloning, designing,
 * mixing, songs and payment. The object keeps no state, so callers carry the ids from one step to
 * the next. A clone is uploaded into a voice's id, looked up with `getCloneDetail` and then
 * confirmed or discarded under that id. Designing and mixing likewise split into a preview call
 * and a separate call that confirms or saves. For payment, the two prepay calls come first, and
 * the order id then goes into the path of the status call for the same provider.
 */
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
import type { GuardianConsent, IdentityAuthStatus, MainlandIdentity, OverseasIdentity } from './identity'
import type { PayOrderStatus, PrepayGoods, WechatPrepay } from './payment'
import type {
  CloneDetail,
  DollSong,
  MixPayload,
  MixVoice,
  SongDraft,
  VoiceDesignPreview,
  VoiceSlot,
} from './voice-studio'

/**
 * `voiceUrl` reads the token anew at each call, so build the URL when it is needed: one kept
 * across a change of login still carries the old token. `getvoiceLink` requests the same path but
 * passes only `objectPath`. In `uploadClone`, `recorded` chooses the `type` field: a recording for
 * voice 7 sends id 7, type 1 and deferSave 1, while a chosen file sends type 0. Both order status
 * calls are POSTs marked `isRead`, since they only ask about an order, and their body is an empty
 * object because the order id travels in the path.
 */
export const soundReproduction = {
  getUserVoice: pageCall<VoiceSlot>()('GET /userVoice'),
  postuserVoiceName: call<void, { id: Id; name: string }>()('POST /userVoice/name'),
  /** Contains the token: never log it. */
  voiceUrl: (objectPath: string) =>
    withQuery(`${apiBaseUrl}/oss/voice/stream`, { objectPath, token: readAccessToken() }),
  getvoiceLink: download('GET /oss/voice/stream', (objectPath: string) => ({ objectPath })), // for a later page
  getImgLink: download('GET /oss/image', (objectPath: string) => ({ objectPath })), // for a later page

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
  postUserVoiceOrder: call()('POST /userVoice/order'), // for a later page
  getAuserVoiceOrderId: call<number>()('GET /userVoice/order/{voiceId}'), // for a later page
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
  wechatLogin: call()('POST /wechat/login'), // for a later page
}
