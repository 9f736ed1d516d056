import { callRoute } from './routes'

export type Query = Record<string, string>

const decode = (text: string) => {
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}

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
export function buildQueryString(
  query: Record<string, string | number | boolean | null | undefined>,
): string {
  const pairs = Object.entries(query)
    .filter(([, value]) => value !== undefined && value !== null && value !== '')
    .map(([key, value]) => `${key}=${encodeURIComponent(String(value))}`)
  return pairs.length ? '?' + pairs.join('&') : ''
}

/** `/pages/help/index?a=1` → its route and its decoded query. */
export function splitPageUrl(url: string): { route: string; query: Query } {
  const [path, ...rest] = url.split('?')
  return { route: path.replace(/^\/+/, ''), query: parseQueryString(rest.join('?')) }
}

/**
 * Parameters that only the app itself may hand to a page: they act without a tap (`msg` sends a chat text,
 * `bindToken` ties the user's phone number to an account). They never stand in the address bar, and a link
 * from outside loses them.
 */
const innerParameters = ['msg', 'bindToken']

export function withoutInnerParameters(url: string): string {
  const { route, query } = splitPageUrl(url)
  if (route === callRoute) return `/${route}` // it calls whom its parameters name
  for (const name of innerParameters) delete query[name]
  return `/${route}${buildQueryString(query)}`
}
