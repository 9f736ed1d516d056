import { universalLinkPrefixes } from '@/config'
import { buildQueryString, parseQueryString, splitPageUrl, type Query } from '@/shell/url'

/** The target of a link: a page of the app, a web page, or none. */
export interface SchemeTarget {
  kind: 'page' | 'web' | 'none'
  /** The page's path with its query, or the web URL. */
  url: string
  /** The page alone, without a leading "/". */
  route: string
  query: Query
}

/** For a link into the app that this version cannot follow. The same in every language. */
export const unsupportedLinkMessage = '当前版本不支持该功能，请更新'

const appSchemePrefix = 'vesmoro://'

interface SchemeRoute {
  page: string
  takes?: string[]
  needs?: string
  fixed?: Query
}

const schemeRoutes: Record<string, SchemeRoute> = {
  'world/detail': { page: '/pages/world/detail/index', takes: ['id', 'share', 'guest'], needs: 'id' },
  'world/adopt': { page: '/pages/world/detail/index', takes: ['id'], needs: 'id', fixed: { adopt: '1' } },
  'foster/bind': { page: '/pages/world/foster/accept/index', takes: ['code'], needs: 'code' },
  'story/detail': { page: '/pages/world/story/detail/index', takes: ['id', 'share', 'guest'], needs: 'id' },
  'plan/detail': { page: '/diyVudPage/avatar/plan-detail', takes: ['id'], needs: 'id' },
  'item/detail': { page: '/diyVudPage/avatar/item-detail', takes: ['id'], needs: 'id' },
  msg: { page: '/pages/message/index/index' },
  'msg/notice': { page: '/pages/message/notice/index', takes: ['id'], needs: 'id' },
  'user/invite': { page: '/pages/world/user/index', fixed: { invite: '1' } },
}

const isAppScheme = (link: string) => link.toLowerCase().startsWith(appSchemePrefix)

/** An https link on the operator's domain, which the system opens in the app. */
function isUniversalLink(link: string): boolean {
  const url = link.trim().toLowerCase()
  return universalLinkPrefixes.some(
    prefix => url.startsWith(prefix) && ['', '?', '.'].includes(url.charAt(prefix.length)),
  )
}

export const isSchemeLink = (link: string): boolean => isAppScheme(link.trim()) || isUniversalLink(link)

const noTarget: SchemeTarget = { kind: 'none', url: '', route: '', query: {} }
const pageLinkTarget = (url: string): SchemeTarget => ({ kind: 'page', url, ...splitPageUrl(url) })

function universalTarget(query: Query): SchemeTarget {
  const { t: named = '', ...rest } = query
  const key = named.replace(/^\/+|\/+$/g, '')
  if (key) return schemeTarget(key, rest)
  return isAppScheme(query.target ?? '') ? parseSchemeLink(query.target) : noTarget
}

function schemeTarget(key: string, query: Query): SchemeTarget {
  const route = Object.hasOwn(schemeRoutes, key) ? schemeRoutes[key] : undefined
  if (!route || (route.needs && !query[route.needs])) return noTarget
  const taken = route.takes?.map(name => [name, query[name]]) ?? []
  return pageLinkTarget(route.page + buildQueryString({ ...route.fixed, ...Object.fromEntries(taken) }))
}

/** Parses a page path, a link with the app's scheme, a universal link or a web URL. */
export function parseSchemeLink(text: unknown): SchemeTarget {
  const link = String(text ?? '').trim()
  if (link.startsWith('/')) return pageLinkTarget(link)
  const [path, ...rest] = link.split('?')
  const query = parseQueryString(rest.join('?'))
  if (isUniversalLink(link)) return universalTarget(query)
  if (isAppScheme(link)) {
    const inside = link.slice(appSchemePrefix.length)
    return inside.startsWith('/')
      ? pageLinkTarget(inside)
      : schemeTarget(path.slice(appSchemePrefix.length).replace(/\/+$/, ''), query)
  }
  return /^https?:\/\/./i.test(link) ? { ...noTarget, kind: 'web', url: link } : noTarget
}
