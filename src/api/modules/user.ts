import type { PubConfig, UserInfo } from '@/store/user'
import { call, download, uploadImage } from '../call'

export const user = {
  login: call()('POST /user/login'),
  genCaptcha: call()('POST /user/genCaptcha'),
  captchaLoginRegister: call()('POST /user/captchaLoginRegister'),
  wechatLogin: call()('POST /wechat/login'),
  oauthLogin: call()('POST /user/oauth/login'),
  oauthBind: call()('POST /user/oauth/bind'),
  oauthBindings: call()('GET /user/oauth/bindings'),
  oauthBindThird: call()('POST /user/oauth/bindThird'),
  captchaSmsSend: call()('POST /user/captchaSmsSend'),
  getCaptcha: download('GET /user/captcha', (uuid: string) => ({ uuid })),
  sendSmsVerification: call()('POST /user/smsVerification'),
  register: call()('POST /user/register'),
  getUserInfo: call<UserInfo>()('GET /user/info'),
  changePassword: call()('PUT /user/change-password', (password: string, newPassword: string) => ({
    password,
    newPassword,
  })),
  /** The time zone travels in the headers of every request; this one asks the service to store it. */
  reportTimeZone: call<void>()('POST /user/time-zone'),
  getPubConfig: call<Partial<PubConfig>>()('GET /user/pub-config'),
  confirmAge: call()('POST /user/identity-auth/age-confirmation'),
  /** Sends these four fields only, whatever else the form holds. */
  retrievePassword: call()(
    'PUT /user/retrieve-password',
    ({ phone, code, password, type }: Record<'phone' | 'code' | 'password' | 'type', string>) => ({
      phone,
      code,
      password,
      type,
    }),
  ),
  changeprofile: call()('PUT /user/profile'),
  updateMurmurBackground: call()('PUT /user/murmur-background', (murmurBackgroundUrl: string) => ({
    murmurBackgroundUrl,
  })),
  uploadImg: uploadImage('POST /user/image'),
  getAppUpdtaInfo: call()('POST /app/version/v1/check'),
  /** Ends the account, not the session. */
  userCanal: call()('POST /user/canal'),
}
