import { call } from '../call'

export const user = {
  genCaptcha: call()('POST /user/genCaptcha'),
  captchaLoginRegister: call()('POST /user/captchaLoginRegister'),
  oauthLogin: call()('POST /user/oauth/login'),
  oauthBind: call()('POST /user/oauth/bind'),
  oauthBindings: call()('GET /user/oauth/bindings'),
  oauthBindThird: call()('POST /user/oauth/bindThird'),
  captchaSmsSend: call()('POST /user/captchaSmsSend'),
  getCaptcha: call()('GET /user/captcha', (uuid: string | number) => ({ uuid })),
  sendSmsVerification: call()('POST /user/smsVerification'),
  register: call()('POST /user/register'),
  getUserInfo: call()('GET /user/info'),
  changePassword: call()('PUT /user/change-password', (password: any, newPassword: any) => ({
    password,
    newPassword,
  })),
  getPubConfig: call()('GET /user/pub-config'),
  confirmAge: call()('POST /user/identity-auth/age-confirmation'),
  retrievePassword: call()(
    'PUT /user/retrieve-password',
    (phone: any, code: any, password: any, type: any) => ({ phone, code, password, type }),
  ),
  changeprofile: call()('PUT /user/profile'),
  updateMurmurBackground: call()('PUT /user/murmur-background', (murmurBackgroundUrl: any) => ({
    murmurBackgroundUrl,
  })),
  getAppUpdtaInfo: call()('POST /app/version/v1/check'),
  userCanal: call()('POST /user/canal'),
}
