import { apiBaseUrl, clientAppVersion } from '@/config'
import { getOsName } from '@/platform/host'
import { timeZoneName } from '@/platform/time-zone'
import { localeStore } from '@/store/locale'
import { userStore } from '@/store/user'
import { relaunchPage, topPage } from '@/shell/pages'

/** Every reply of the service. Absent, 0 and "success" are good codes; all others, "0" too, are refusals. */
export interface Envelope<Data = any> {
  code?: number | string | null
  msg?: string
  data: Data
}

/** A refusal, a bad status or no reply at all (status 0). */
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
}

export interface ApiRequestOptions {
  headers?: Record<string, string>
  /** ms, 30000 unless given. */
  timeout?: number
  /** JSON unless given. */
  responseType?: 'blob'
  /** Sends no token, and an answer 401 logs nobody out. */
  noAuth?: boolean
}

/** The text behind "Bearer ": the stored token may be a JSON text that wraps it. */
export function readAccessToken(): string {
  const stored = userStore.state.token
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

/** The path with a record as its query. Absent values are left out, empty texts stay, a list repeats its key. */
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

interface Exchange {
  status: number
  body: any
}

/** One exchange with the service; throws an `ApiError` with status 0 when no reply came. */
export async function sendRequest(
  url: string,
  init: RequestInit,
  options: ApiRequestOptions = {},
): Promise<Exchange> {
  const abort = new AbortController()
  const timer = setTimeout(() => abort.abort(), options.timeout ?? 30_000)
  try {
    const reply = await fetch(apiBaseUrl + url, { ...init, signal: abort.signal })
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

function readBody(text: string): any {
  try {
    return JSON.parse(text)
  } catch {
    return text
  }
}

/** Sends a form as `sendRequest` does, and tells how much of it (0 to 1) has gone out, which `fetch` cannot tell. */
export const uploadWithProgress = (
  url: string,
  headers: Record<string, string>,
  form: FormData,
  timeout: number,
  onProgress: (part: number) => void,
): Promise<Exchange> =>
  new Promise((resolve, reject) => {
    const request = new XMLHttpRequest()
    request.open('POST', apiBaseUrl + url)
    for (const [name, value] of Object.entries(headers)) request.setRequestHeader(name, value)
    request.timeout = timeout
    request.upload.onprogress = ({ loaded, total }) => onProgress(loaded / total)
    request.onload = () => resolve({ status: request.status, body: readBody(request.responseText) })
    request.onerror = request.ontimeout = () => reject(new ApiError(0, undefined, 'Network Error'))
    request.send(form)
  })

const isFailure = (body: any) => body?.code !== undefined && body.code !== 0 && body.code !== 'success'

/** The error for a reply that is not what the caller asked for. */
export const toApiError = (status: number, body: any) =>
  new ApiError(status, body && typeof body === 'object' ? body : undefined, body?.msg || '请求失败')

/**
 * Sends one call and gives the reply's envelope (or bytes, or whatever came without a code).
 * GET and DELETE put the record into the query, the others send it as JSON, and so goes a list with any of them.
 */
export async function apiRequest(
  method: string,
  path: string,
  record?: object,
  options: ApiRequestOptions = {},
): Promise<any> {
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
  const { status, body } = await sendRequest(
    inQuery ? withQuery(path, record) : path,
    { method, headers, body: inQuery ? undefined : JSON.stringify(record ?? {}) },
    options,
  )
  const failed = isFailure(body)
  if (!failed && status >= 200 && status < 300) return body
  if (failed) console.warn(`[api] ${method} ${path} refused`, body)
  // A late answer to an old login must not end the one that has taken its place.
  const expired = status === 401 || body?.code === 401
  if (expired && !options.noAuth && token === readAccessToken()) handleUnauthorized()
  throw toApiError(status, body)
}

/** The sentence to show for a failure: the service's own, else the screen's. */
export const failureText = (error: unknown, fallback: string): string =>
  (error instanceof ApiError && error.data?.msg) || fallback

/** The service does not offer this operation at all (yet). */
export const isEndpointMissing = (error: unknown): boolean =>
  error instanceof ApiError && [error.status, Number(error.code)].some(code => code === 404 || code === 405)
