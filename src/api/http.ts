import { apiBaseUrl, clientAppVersion } from '@/config'
import { getOsName } from '@/platform/host'
import { timeZoneName } from '@/platform/time-zone'
import { currentLoading, trackWrite } from '@/shell/loading'
import { topPage } from '@/shell/pages'
import { encodeText } from '@/shell/url'
import { localeStore } from '@/store/locale'
import { userStore } from '@/store/user'
import { ApiError, isLoginMissing, settled, type Envelope } from './errors'
import { renewLogin } from './login'

export interface ApiRequestOptions {
  headers?: Record<string, string>
  /** In milliseconds; 30 seconds by default. */
  timeout?: number
  /** JSON by default. */
  responseType?: 'blob'
  /** Sends no token, and never waits for a login. */
  noAuth?: boolean
  /** Only the code 0, as a number, means success. */
  strict?: boolean
  /** Changes nothing at the service, whatever its method. */
  isRead?: boolean
  /** False for a change that nobody taps for, true for a tapped read without a failed state; see `exchange`. */
  asksLogin?: boolean
  /** A write that can simply be repeated after a lost reply, because what it made is only found by that reply. */
  isRepeatable?: boolean
  /** The request is completed even if the page closes. */
  keepalive?: boolean
  /** Only the code of a refusal is logged, not its body. */
  secretResponse?: boolean
}

/** The bearer token, or ''. */
export const readAccessToken = () => userStore.state.token

export function timeZoneHeaders(): Record<string, string> {
  const headers: Record<string, string> = {}
  const zone = timeZoneName()
  if (/^[\w+./-]{1,64}$/.test(zone)) headers['x-time-zone'] = zone
  const offset = -new Date().getTimezoneOffset()
  if (Number.isInteger(offset) && Math.abs(offset) <= 840) headers['x-time-zone-offset'] = String(offset)
  return headers
}

const localeHeader = () => localeStore.state.locale.replace('-', '_')

/** Headers of direct uploads and of the conversation socket's HTTP calls. */
export const uploadHeaders = (token = readAccessToken()): Record<string, string> => ({
  ...(token && { Authorization: `Bearer ${token}` }),
  'x-locale': localeHeader(),
})

/** Appends a query string. Null and undefined are left out, empty strings stay, an array repeats its key. */
export function withQuery(path: string, record: object = {}): string {
  const pairs = Object.entries(record)
    .flatMap(([key, value]) => [value].flat().map(one => [key, one]))
    .filter(([, value]) => value != null)
    .map(pair => pair.map(encodeText).join('='))
  return pairs.length ? `${path}?${pairs.join('&')}` : path
}

interface RawResponse {
  status: number
  body: unknown
}

/** Throws an `ApiError` with status 0 when no response arrives. */
async function sendRequest(url: string, init: RequestInit, options: ApiRequestOptions): Promise<RawResponse> {
  const abort = new AbortController()
  const timer = setTimeout(() => abort.abort(), options.timeout ?? 30_000)
  try {
    const reply = await fetch(apiBaseUrl + url, {
      ...init,
      keepalive: options.keepalive,
      signal: abort.signal,
    })
    if (options.responseType === 'blob' && !reply.headers.get('content-type')?.includes('json'))
      return { status: reply.status, body: await reply.blob() }
    return { status: reply.status, body: readBody(await reply.text()) }
  } catch (error) {
    throw new ApiError(
      0,
      undefined,
      abort.signal.aborted ? 'timeout' : (error as Error).message || 'Network Error',
    )
  } finally {
    clearTimeout(timer)
  }
}

function readBody(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return text
  }
}

/**
 * Like `sendRequest` for a form, with the upload progress (0 to 1) that `fetch` cannot report. The timeout counts from
 * the last bytes sent, so that a big file gets through a slow connection.
 */
export function sendForm(
  url: string,
  headers: Record<string, string>,
  form: FormData,
  timeout: number,
  onProgress?: (fraction: number) => void,
): Promise<RawResponse> {
  let timer: ReturnType<typeof setTimeout> | undefined
  return new Promise<RawResponse>((resolve, reject) => {
    const request = new XMLHttpRequest()
    function restartTimer() {
      clearTimeout(timer)
      timer = setTimeout(() => request.abort(), timeout)
    }
    request.open('POST', apiBaseUrl + url)
    for (const [name, value] of Object.entries(headers)) request.setRequestHeader(name, value)
    request.upload.onprogress = ({ loaded, total }) => {
      restartTimer()
      onProgress?.(loaded / total)
    }
    request.onload = () => resolve({ status: request.status, body: readBody(request.responseText) })
    request.onerror = () => reject(new ApiError(0, undefined, 'Network Error'))
    request.onabort = () => reject(new ApiError(0, undefined, 'timeout'))
    restartTimer()
    request.send(form)
  }).finally(() => clearTimeout(timer))
}

/** What the service sends is a JSON record; a text, or nothing, comes from a gateway or was cut off. */
const asEnvelope = (body: unknown) => (body && typeof body === 'object' ? (body as Envelope) : undefined)

/**
 * Gives every reply the one form `{ code, msg, data }`. The service also sends
 * - the data without an envelope: a list, or a record with more than `code` and `msg` in it;
 * - one envelope inside another. Only the number 0 as its code marks the inner one, because a record may have a `code`
 *   of its own.
 */
function openEnvelope(reply: Envelope): Envelope {
  if (Array.isArray(reply)) return { data: reply }
  if ('data' in reply) {
    const inner = asEnvelope(reply.data)
    return inner?.code === 0 && 'data' in inner ? inner : reply
  }
  const isData = Object.keys(reply).some(key => key !== 'code' && key !== 'msg')
  return isData ? { ...(reply as Envelope), data: reply } : reply
}

const toApiError = (status: number, body: unknown) =>
  new ApiError(status, asEnvelope(body), asEnvelope(body)?.msg || '请求失败')

interface Exchange {
  method: string
  path: string
  /** Sends the request with this token; without one if it is empty. */
  send: (token: string) => Promise<RawResponse>
  isSuccess: (envelope: Envelope, status: number) => boolean
  options?: ApiRequestOptions
}

const isRead = ({ method, options }: Exchange) => method === 'GET' || !!options?.isRead
const asksLogin = (request: Exchange) => request.options?.asksLogin ?? !isRead(request)

/** Sends a request once and returns the envelope of its success, or throws an `ApiError`. */
async function attempt(request: Exchange, token: string) {
  const { method, path, send, isSuccess, options } = request
  const isWrite = !isRead(request)
  const leavesTraces = isWrite && !options?.isRepeatable
  const isOffline = globalThis.navigator?.onLine === false
  let response: RawResponse
  try {
    response = await (isWrite && asksLogin(request) ? trackWrite(send(token)) : send(token))
  } catch (error) {
    if (error instanceof ApiError) error.isOutcomeUnknown = leavesTraces && !isOffline
    throw error
  }
  const { status, body } = response
  const envelope = asEnvelope(body)
  if (envelope && isSuccess(envelope, status)) return openEnvelope(envelope)
  if (envelope)
    console.warn(`[api] ${method} ${path} refused`, options?.secretResponse ? envelope.code : envelope)
  const error = toApiError(status, body)
  error.needsNoLogin = !!options?.noAuth
  // A refusal of the service has a code. A gateway's reply may follow a request that was carried out.
  error.isOutcomeUnknown = leavesTraces && error.code == null && (status < 300 || status >= 500)
  throw error
}

/** Returns a function that throws a settled error once somebody else has signed in. */
export function guardUser() {
  const user = userStore.loginNumber()
  return () => {
    if (userStore.isLoggedIn() && user !== userStore.loginNumber())
      throw settled(new ApiError(0, undefined, 'The user has changed'))
  }
}

/**
 * Sends a request. When the service refuses the token, a read fails, while a change, and whatever runs under a mask, asks
 * for a login, waits until the same user has logged in again, and is sent once more. What one user has started is neither
 * answered nor sent again after somebody else has signed in.
 */
export async function exchange<Data>(request: Exchange): Promise<Envelope<Data>> {
  const stopIfUserChanged = guardUser()
  let token = request.options?.noAuth ? '' : readAccessToken()
  for (;;) {
    try {
      const envelope = await attempt(request, token)
      if (token) stopIfUserChanged()
      return envelope as Envelope<Data>
    } catch (error) {
      if (!token || !(error instanceof ApiError)) throw error
      stopIfUserChanged()
      if (!isLoginMissing(error)) throw error
      // What visitors may see too is shown without a login.
      const isPublic = isRead(request) && !topPage()?.record.login
      const visitors = isPublic && (await attempt(request, '').catch(() => undefined))
      if (visitors) return visitors as Envelope<Data>
      const asks = !!currentLoading.value || asksLogin(request)
      const isRenewed = await renewLogin(token, asks)
      stopIfUserChanged()
      if (!isRenewed) throw asks ? settled(error) : error
      token = readAccessToken()
    }
  }
}

let hold: Promise<unknown> | undefined

/** API requests made from now on are sent only when `until` has resolved. */
export function holdRequests(until: Promise<unknown>) {
  hold = until.then(() => (hold = undefined))
}

/**
 * Sends a request and returns the envelope (or the blob, or any body without a code).
 * GET and DELETE send the record as the query, other methods as JSON. An array is always sent as JSON.
 */
export async function apiRequest<Data = unknown>(
  method: string,
  path: string,
  record?: object,
  options: ApiRequestOptions = {},
): Promise<Envelope<Data>> {
  const inQuery = (method === 'GET' || method === 'DELETE') && !Array.isArray(record)
  const url = inQuery ? withQuery(path, record) : path
  const body = inQuery ? undefined : JSON.stringify(record ?? {})
  const headers = {
    ...(!inQuery && { 'Content-Type': 'application/json' }),
    ...options.headers,
    ...timeZoneHeaders(),
    'x-app-version': clientAppVersion,
    ...(getOsName() && { 'x-app-platform': getOsName() }),
    'x-app-capability': 'story-cards,group-chat-media',
  }
  return exchange<Data>({
    method,
    path,
    options,
    async send(token) {
      const init = { method, headers: { ...headers, ...uploadHeaders(token) }, body }
      if (hold) await hold
      return sendRequest(url, init, options)
    },
    isSuccess: ({ code }, status) =>
      status >= 200 &&
      status < 300 &&
      (code === 0 || (!options.strict && (code === undefined || code === 'success'))),
  })
}
