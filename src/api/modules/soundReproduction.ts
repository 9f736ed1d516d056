import { apiBaseUrl } from '@/config'
import { call, download, transcribe, upload, uploadImage, type Id, type LocalFile } from '../call'
import { readAccessToken, withQuery } from '../http'

export const soundReproduction = {
  getUserVoice: call()('GET /userVoice'),
  postuserVoiceName: call()('POST /userVoice/name'),
  /** Contains the token: never log it. */
  voiceUrl: (objectPath: string) =>
    withQuery(`${apiBaseUrl}/oss/voice/stream`, { objectPath, token: readAccessToken() }),
  getvoiceLink: download('GET /oss/voice/stream', (objectPath: string) => ({ objectPath })),
  getImgLink: download('GET /oss/image', (objectPath: string) => ({ objectPath })),

  getVerified: call<boolean>()('GET /user/verified'),
  postVerified: call()('POST /user/verified'),
  getIdentityStatus: call<{ verified?: boolean; ageConfirmed?: boolean } | null>()(
    'GET /user/identity-auth/status',
  ),
  reVerifyIdentity: call()('POST /user/identity-auth/re-verify'),
  submitGuardianConsent: call()('POST /user/identity-auth/guardian-consent'),
  submitOverseasIdentity: call()('POST /user/identity-auth/overseas'),
  uploadIdentityImage: uploadImage('POST /user/identity-auth/image'),

  /** Starts a clone from a recording or a chosen file; the result waits for `confirmClone`. */
  uploadClone: upload()('POST /userVoice', (file: LocalFile, voiceId: Id, recorded: boolean) => ({
    file,
    fields: { id: voiceId, type: recorded ? 1 : 0, deferSave: 1 },
  })),
  getCloneDetail: call()('GET /userVoice/clone/{voiceId}'),
  confirmClone: call()('POST /userVoice/clone/{voiceId}/confirm'),
  discardClone: call()('POST /userVoice/clone/{voiceId}/discard'),

  voiceDesign: call()('POST /userVoice/design'),
  describeVoice: call()('POST /userVoice/design/describe', (text: string) => ({ text })),
  transcribeDesignAudio: transcribe('POST /userVoice/design/transcribe'),
  confirmVoiceDesign: call()('POST /userVoice/design/confirm'),

  getMixVoices: call()('GET /userVoice/mix/voices'),
  getMixLimit: call<number>()('GET /userVoice/mix/limit'),
  getMixSaveSlotLimit: call<number>()('GET /userVoice/mix/save-slot/limit'),
  mixPreview: call()('POST /userVoice/mix/preview'),
  saveMix: call()('POST /userVoice/mix'),

  getUserVoiceSong: call()('GET /userVoice/song'),
  songUpload: upload<string>()(
    'POST /userVoice/song/upload',
    (file: LocalFile, song: { songName: string; ttsModelId: Id; ttsVoiceId: Id }) => ({ file, fields: song }),
  ),
  postUserVoiceSong: call()('POST /userVoice/song'),
  postuserSongName: call()('PUT /userVoice/song/name'),
  deleteUserVoiceSong: call()('DELETE /userVoice/song/{songId}'),
  songFusion: call()('POST /userVoice/song/{songId}/fusion'),
  fusionRemainCount: call<number>()('GET /userVoice/song/fusion/remainCount'),

  getVoicePrice: call<number>()('GET /userVoice/price'),
  postUserVoiceOrder: call()('POST /userVoice/order'),
  getAuserVoiceOrderId: call<number>()('GET /userVoice/order/{voiceId}'),
  prepay: call()('POST /payment/wx/prepay'),
  prepayStatus: call()('POST /payment/wx/order/{orderId}/status'),
  alipayAppPrepay: call()('POST /payment/alipay/app/prepay'),
  alipayOrderStatus: call()('POST /payment/alipay/order/{orderId}/status'),
  appleVerify: call()('POST /payment/apple/verify', (transactionId: string) => ({ transactionId })),
  wechatLogin: call()('POST /wechat/login'),
}
