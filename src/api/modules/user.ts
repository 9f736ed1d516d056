import type { PubConfig, UserInfo } from '@/store/user'
import { call, download, listCall, uploadImage } from '../call'
import { apiRequest } from '../http'

export interface CaptchaChallenge {
  id: string
  type: 'SLIDER' | 'ROTATE' | 'CONCAT' | 'WORD_IMAGE_CLICK'
  backgroundImage: string
  /** The movable piece, the turning disc or the words to tap. */
  templateImage?: string
  /** CONCAT: the source picture's height, and the row of the cut, counted from the bottom. */
  backgroundImageHeight?: number
  data?: { randomY: number }
}

export interface CaptchaTrackPoint {
  x: number
  y: number
  type: 'down' | 'move' | 'up' | 'click'
  /** ms since the track began. */
  t: number
}

/** The recorded gesture, which the service verifies. */
export interface CaptchaTrack {
  id?: string
  startTime?: number
  stopTime?: number
  startX?: number
  startY?: number
  left?: number
  top?: number
  trackList?: CaptchaTrackPoint[]
  bgImageWidth: number
  bgImageHeight: number
  templateImageWidth: number
  templateImageHeight: number
}

/** The `captchaData` of a request. */
export interface CaptchaResult {
  id: string
  data: CaptchaTrack
}

/** The response to a successful sign-in, in all the shapes that the service has used. */
export interface LoginRecord extends UserInfo {
  token?: string | { token?: string }
  tokenInfo?: { token?: string }
  accessToken?: string
  userInfo?: UserInfo
  user?: UserInfo
  profile?: UserInfo
  /** The sign-in created the account. */
  newlyRegistered?: boolean
}

/** Describes this installation to the service. */
export interface AppInfo {
  platform: string
  appVersion: string
  buildCode: string
  osVersion: string
  deviceModel: string
  language: string
  packageName: string
  deviceId: string
  channel: string
  iosAudit: boolean
}

export interface AppUpdateInfo {
  hasUpdate?: boolean
  /** Set by the service, or here when the running version is below `minSupportedVersion`. */
  forceUpdate?: boolean
  minSupportedVersion?: string
  latestVersion?: string
  versionName?: string
  version?: string
  releaseNotes?: string
  downloadUrl?: string
  packageSha256?: string
  storeUrl?: string
}

/** In the requests below, `type` says what the account is: "phone", "email" or "username". */
interface SignIn {
  type: string
  username: string
  /** A sign-in has either a password and a solved puzzle, or the code that was sent. */
  password?: string
  captchaData: CaptchaResult | null
  mobileCaptcha?: string
  inviteCode: string
}

interface CodeRequest {
  type: string
  /** Also an e-mail address. */
  phone: string
}

/** The digits read from the picture, and the id with which the picture was requested. */
export interface PictureCodeAnswer {
  captcha: string
  captchaId: string
}

interface Registration extends PictureCodeAnswer {
  type: string
  username: string
  mobile: string
  areaCode: string
  mobileCaptcha: string
  password: string
  confirmPassword: string
  captchaUuid: string
}

/** The provider's proof of identity; its fields differ by provider. */
export type OauthCredentials = Record<string, string> & { provider: string }

/** The login in `token`, or `needBind` if the provider's account belongs to no user yet. */
interface OauthLoginReply {
  needBind?: boolean
  bindToken?: string
  nickname?: string
  token?: LoginRecord
}

interface OauthBinding {
  provider?: string
  bound?: boolean
}

interface OauthBindRequest {
  bindToken: string
  type: string
  account: string
  mobileCaptcha: string
}

/** Replaces the whole profile: an empty field clears it. */
export interface ProfileUpdate {
  nickname: string
  /** 1 is male, 2 female. */
  sex: number | string
  /** "1998-05-02" */
  birthday: string
  hobbies: string
  bio: string
  avatar: string
  backgroundUrl: string
  /** The service ignores these two. */
  username?: string
  levelAlias?: string
}

/** An expired login must not get in the way of a new one. */
const signedOut = { noAuth: true }
const signingIn = { ...signedOut, isRepeatable: true }

export const user = {
  login: call(signingIn)('POST /user/login'), // for a later page
  genCaptcha: call<CaptchaChallenge>(signedOut)('POST /user/genCaptcha'),
  captchaLoginRegister: call<LoginRecord, SignIn>(signingIn)('POST /user/captchaLoginRegister'),
  wechatLogin: call(signingIn)('POST /wechat/login'), // for a later page
  oauthLogin: call<OauthLoginReply | null, OauthCredentials>(signingIn)('POST /user/oauth/login'),
  oauthBind: call<LoginRecord, OauthBindRequest>(signedOut)('POST /user/oauth/bind'),
  oauthBindings: listCall<OauthBinding>()('GET /user/oauth/bindings'),
  oauthBindThird: call<void, OauthCredentials>()('POST /user/oauth/bindThird'),
  captchaSmsSend: call<void, CodeRequest & { captchaData: CaptchaResult }>(signedOut)(
    'POST /user/captchaSmsSend',
  ),
  getCaptcha: download('GET /user/captcha', (uuid: string) => ({ uuid })),
  sendSmsVerification: call<void, CodeRequest & PictureCodeAnswer>(signedOut)('POST /user/smsVerification'),
  register: call<void, Registration>(signedOut)('POST /user/register'),
  getUserInfo: call<UserInfo>()('GET /user/info'),
  /** For a login that is not stored yet. */
  getUserInfoOf: (token: string) =>
    apiRequest<UserInfo>('GET', '/user/info', undefined, {
      noAuth: true,
      headers: { Authorization: `Bearer ${token}` },
    }),
  changePassword: call<void>()('PUT /user/change-password', (password: string, newPassword: string) => ({
    password,
    newPassword,
  })),
  /** Asks the service to store the time zone, which is in the request's headers. */
  reportTimeZone: call<void>({ asksLogin: false })('POST /user/time-zone'),
  getPubConfig: call<Partial<PubConfig>>()('GET /user/pub-config'),
  confirmAge: call<void, { minor?: boolean }>()('POST /user/identity-auth/age-confirmation'),
  /** Sends these four fields only, whatever else the form holds. */
  retrievePassword: call<void>(signedOut)(
    'PUT /user/retrieve-password',
    ({ phone, code, password, type }: Record<'phone' | 'code' | 'password' | 'type', string>) => ({
      phone,
      code,
      password,
      type,
    }),
  ),
  changeprofile: call<void, ProfileUpdate>()('PUT /user/profile'),
  updateMurmurBackground: call<string | { murmurBackgroundUrl?: string } | null>()(
    'PUT /user/murmur-background',
    (murmurBackgroundUrl: string) => ({
      murmurBackgroundUrl,
    }),
  ),
  uploadImg: uploadImage('POST /user/image'),
  getAppUpdtaInfo: call<AppUpdateInfo | null, AppInfo>({ isRead: true })('POST /app/version/v1/check'),
  /** Deletes the account. */
  userCanal: call<void>()('POST /user/canal'),
}
