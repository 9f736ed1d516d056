import { apiBaseUrl, clientAppVersion } from '@/config'
import { getOsName } from '@/platform/host'
import { timeZoneName } from '@/platform/time-zone'
import { localeStore } from '@/store/locale'
import { userStore } from '@/store/user'
import { relaunchPage, topPage } from '@/shell/pages'

/** The wrapper of every reply. No code, 0 and "success" mean success; anything else, even "0", is an error. */
export interface Envelope<Data = unknown> {
  code?: number | string | null
  msg?: string
  data: Data
}

/** An error code in the envelope, an HTTP error status, or no response (status 0). */
export class ApiError extends Error {
  constructor(
    readonly status: number,
    readonly data: Envelope | undefined,
    message: string,
  ) {
    super(message)
  }
  /** The service's own code, such as 55002 for an empty tile balance. */
  get code() {
    return this.data?.code
  }
  get isUnauthorized() {
    return this.status === 401 || this.code === 401
  }
}

export interface ApiRequestOptions {
  headers?: Record<string, string>
  /** In milliseconds; 30 seconds by default. */
  timeout?: number
  /** JSON by default. */
  responseType?: 'blob'
  /** Sends no token, and a 401 does not sign the user out. */
  noAuth?: boolean
  /** Only the code 0, as a number, means success. */
  strict?: boolean
  /** The request is completed even if the page closes. */
  keepalive?: boolean
  /** Only the code of a refusal is logged, not its body. */
  secretResponse?: boolean
}

/** The bearer token. The stored value may be JSON that wraps it. */
export function readAccessToken(): string {
  const stored = userStore.state.token
  if (!stored.includes('{')) return stored
  try {
    const parsed = JSON.parse(stored)
    return parsed?.accessToken || parsed?.token || stored
  } catch {
    return stored
  }
}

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
export function uploadHeaders(): Record<string, string> {
  const token = readAccessToken()
  return { ...(token && { Authorization: `Bearer ${token}` }), 'x-locale': localeHeader() }
}

/** Appends a query string. Null and undefined are left out, empty strings stay, an array repeats its key. */
export function withQuery(path: string, record: object = {}): string {
  const pairs = Object.entries(record)
    .flatMap(([key, value]) => [value].flat().map(one => [key, one]))
    .filter(([, value]) => value != null)
    .map(pair => pair.map(encodeURIComponent).join('='))
  return pairs.length ? `${path}?${pairs.join('&')}` : path
}

export function handleUnauthorized() {
  userStore.clearAuth()
  if (topPage()?.record.login) void relaunchPage('pages/auth/login/index')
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

const asEnvelope = (body: unknown) => (body && typeof body === 'object' ? (body as Envelope) : undefined)

export const toApiError = (status: number, body: unknown) =>
  new ApiError(status, asEnvelope(body), asEnvelope(body)?.msg || '请求失败')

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
  // The headers are read before anything is awaited, so a call made during a logout still carries the token.
  const token = options.noAuth ? '' : readAccessToken()
  const headers: Record<string, string> = {
    ...(!inQuery && { 'Content-Type': 'application/json' }),
    ...options.headers,
    'x-locale': localeHeader(),
    ...timeZoneHeaders(),
    'x-app-version': clientAppVersion,
    ...(getOsName() && { 'x-app-platform': getOsName() }),
    'x-app-capability': 'story-cards,group-chat-media',
    ...(token && { Authorization: `Bearer ${token}` }),
  }
  if (hold) await hold
  const { status, body } = await sendRequest(
    inQuery ? withQuery(path, record) : path,
    { method, headers, body: inQuery ? undefined : JSON.stringify(record ?? {}) },
    options,
  )
  const code = asEnvelope(body)?.code
  const failed = code !== 0 && (options.strict || (code !== undefined && code !== 'success'))
  if (!failed && status >= 200 && status < 300) return body as Envelope<Data>
  if (failed) console.warn(`[api] ${method} ${path} refused`, options.secretResponse ? code : body)
  const error = toApiError(status, body)
  // A late 401 for an old token must not end the login that replaced it.
  if (error.isUnauthorized && !options.noAuth && token === readAccessToken()) handleUnauthorized()
  throw error
}

/** The message to show for a failure: the service's if it sent one. */
export const failureText = (error: unknown, fallback: string): string =>
  (error instanceof ApiError && error.data?.msg) || fallback

/** Whether the service answered with an envelope, as opposed to not at all. */
export const isRefusal = (error: unknown): boolean => error instanceof ApiError && !!error.data

/** The service's own code of a failure, which it may send as text; NaN for a failure without one. */
export const failureCode = (error: unknown): number =>
  error instanceof ApiError ? Number(error.code ?? NaN) : NaN

/** Whether the service lacks this route altogether. */
export const isEndpointMissing = (error: unknown): boolean =>
  error instanceof ApiError && [error.status, Number(error.code)].some(code => code === 404 || code === 405)
