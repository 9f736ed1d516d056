import type { OauthPlugin } from '../../../../src/platform/oauth'
import { Failure, type Facility } from '../phone'

const names = { qq: 'QQ', weixin: 'WeChat', apple: 'Apple' }

const credentials = {
  qq: { authResult: { access_token: 'simulated' } },
  weixin: { code: 'simulated' },
  apple: { appleInfo: { identityToken: 'simulated', user: 'simulated', fullName: { givenName: '栗子' } } },
}

/** Outside login. The QQ and Apple accounts belong to the sample user; the WeChat account is not bound yet. */
const oauth: Facility = ({ model, prompt, text }) => {
  const plugin: OauthPlugin = {
    getProviders: async () => ['qq', 'weixin', ...(model === 'iphone' ? ['apple'] : [])],
    getUserInfo: async () => ({ nickName: '栗子' }),
    async login(provider) {
      const answer = await prompt({
        name: 'oauth.login',
        details: { provider },
        title: `${names[provider]} → Quenvale`,
        choices: {
          allow: text(
            '允许登录',
            '允許登入',
            'Allow sign-in',
            'ログインを許可',
            '로그인 허용',
            'Разрешить вход',
          ),
        },
      })
      if (answer === 'cancel') throw new Failure('cancelled')
      return credentials[provider]
    },
  }
  return { plugins: { oauth: plugin } }
}
export default oauth
