import {
  entryRoute,
  isRoute,
  routeTable,
  type PageTarget,
  type ParameterAccess,
  type QueryValue,
  type Route,
} from './routes'

export type Query = Record<string, string>

const decode = (text: string) => {
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}

/** Encodes any text. Half an emoji, which is left when a text is cut, would make `encodeURIComponent` throw. */
export const encodeText = (text: unknown) =>
  encodeURIComponent(String(text).replace(/\p{Surrogate}/gu, '\ufffd'))

/** `a=1&b=%20` → `{a: '1', b: ' '}`. A later key wins; a value that does not decode stays as it is. */
export function parseQueryString(text: string): Query {
  const query: Query = {}
  for (const pair of text.split('&')) {
    const at = pair.indexOf('=')
    const key = at < 0 ? pair : pair.slice(0, at)
    if (key) query[key] = at < 0 ? '' : decode(pair.slice(at + 1))
  }
  return query
}

/** The query with its leading "?", without absent and empty values; "" when nothing is left. */
export function buildQueryString(query: Record<string, QueryValue>): string {
  const pairs = Object.entries(query)
    .filter(([, value]) => value !== undefined && value !== null && value !== '')
    .map(([key, value]) => `${key}=${encodeText(value)}`)
  return pairs.length ? '?' + pairs.join('&') : ''
}

/** `/pages/help/index?a=1` → its route and its decoded query. */
export function splitPageUrl(url: string): { route: string; query: Query } {
  const [path, ...rest] = url.split('?')
  return { route: path.replace(/^\/+/, ''), query: parseQueryString(rest.join('?')) }
}

/** A page's URL, for where one is passed as text: the login page's `redirect`. */
export const pageUrl = (...[route, query]: PageTarget): string => `/${route}${buildQueryString(query ?? {})}`

/**
 * The page that a URL names, with only those of its parameters that have one of the given kinds of access; by default
 * what a link from outside may carry. Undefined for an unknown route.
 */
export function parsePageUrl(
  url: string,
  allowed: ParameterAccess[] = ['link'],
): [route: Route, query: Query] | undefined {
  const { route: path, query } = splitPageUrl(url)
  const route = path || entryRoute
  if (!isRoute(route)) return
  const parameters = routeTable[route].query ?? {}
  const entries = Object.entries(query).filter(([name]) => allowed.includes(parameters[name]))
  return [route, Object.fromEntries(entries)]
}

/** The URL without the parameters of other kinds of access; "/" for the plain entry page. */
export function restrictUrl(url: string, allowed: ParameterAccess[]): string {
  const [route, query] = parsePageUrl(url, allowed) ?? [entryRoute, {}]
  const search = buildQueryString(query)
  return route === entryRoute && !search ? '/' : `/${route}${search}`
}
