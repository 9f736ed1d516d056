import { attempt, nativePlugin } from './host'

const providers = ['qq', 'weixin', 'apple'] as const
export type OauthProvider = (typeof providers)[number]

interface AppleInfo {
  identityToken?: string
  authorizationCode?: string
  user?: string
  email?: string
  fullName?: { familyName?: string; givenName?: string }
}

/** OAuth sign-in through another app, provided by the host. */
export interface OauthPlugin {
  /** The ids that this phone supports. */
  getProviders(): Promise<string[]>
  /** Opens the provider's app. With `onlyAuthorize` it requests only an authorization code. */
  login(
    provider: OauthProvider,
    options?: { onlyAuthorize?: boolean },
  ): Promise<{
    code?: string
    appleInfo?: AppleInfo
    authResult?: { access_token?: string; accessToken?: string }
  }>
  getUserInfo(provider: OauthProvider): Promise<{ nickName?: string; nickname?: string; name?: string }>
}

const plugin = () => nativePlugin<OauthPlugin>('oauth')

/** In the order in which they are offered; none in a browser. */
export async function getOauthProviders(): Promise<OauthProvider[]> {
  const supported = (await attempt(() => plugin()?.getProviders())) ?? []
  return providers.filter(provider => supported.includes(provider))
}

/** The provider accepted the user but returned no credential for the service. */
export class MissingCredential extends Error {}

function formatAppleFullName({ familyName = '', givenName = '' }, locale: string): string {
  const [family, given] = [familyName.trim(), givenName.trim()]
  return locale.startsWith('zh') ? family + given : [given, family].filter(Boolean).join(' ')
}

/** Signs in with the provider and returns the credentials for the service. */
export async function requestOauthCredentials(
  provider: OauthProvider,
  { locale = 'zh-CN' } = {},
): Promise<Record<string, string> & { provider: string }> {
  const oauth = plugin()!
  if (provider === 'weixin') {
    const info = await attempt(() => oauth.getUserInfo(provider))
    const { code } = await oauth.login(provider, { onlyAuthorize: true })
    if (!code) throw new MissingCredential('微信授权未返回 code')
    return { provider: 'wechat', code, nickname: info?.nickName || info?.nickname || info?.name || '' }
  }
  const { appleInfo, authResult } = await oauth.login(provider)
  if (provider === 'qq') {
    const accessToken = authResult?.access_token || authResult?.accessToken
    if (!accessToken) throw new MissingCredential('QQ 授权未返回 access_token')
    return { provider, accessToken }
  }
  if (!appleInfo?.identityToken) throw new MissingCredential('Apple 授权未返回 identityToken')
  return {
    provider,
    identityToken: appleInfo.identityToken,
    authorizationCode: appleInfo.authorizationCode ?? '',
    appleUserId: appleInfo.user ?? '',
    email: appleInfo.email ?? '',
    nickname: formatAppleFullName(appleInfo.fullName ?? {}, locale),
  }
}
