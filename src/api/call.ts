import { encodeText } from '@/shell/url'
import { t } from '@/texts'
import { ApiError, type Envelope } from './errors'
import { apiRequest, exchange, sendForm, uploadHeaders, withQuery, type ApiRequestOptions } from './http'

export type Id = string | number

/** A switch in any of the forms in which the service sends it; read it with `isOn`. */
export type Flag = boolean | number | string

/** One page of a long list, and the query that asks for it. Pages count from 1. */
export interface Page<Item> {
  list: Item[]
  /** The length of the whole list, if the service counts it. */
  total?: number
}
export interface PageQuery {
  page?: number
  limit?: number
}

/** The forms in which the service sends a list: bare, or in a page with its rows under either name. */
export type Listed<Item> = Item[] | (Partial<Page<Item>> & { records?: Item[] }) | null | undefined

/** The one reader of these forms. Anything else is an empty list, and an empty row is left out. */
export function readPage<Item>(data: Listed<Item>): Page<Item> {
  const page = Array.isArray(data) ? { list: data } : { ...data }
  const list = ([page.list, page.records].find(Array.isArray) ?? []).filter(row => row != null)
  return { ...page, list, total: page.total == null ? undefined : Number(page.total) || 0 }
}

/**
 * Exists for the type checker only: what travels over the wire for a call. `routes.ts` collects it from the
 * catalogue, and the local service's handlers are checked against it.
 */
export interface Endpoint<Route, Sent, Reply> {
  readonly endpoint?: { route: Route; sent: Sent; reply: Reply }
}

type PathIds<Route> = Route extends `${string}{${string}}${infer Rest}` ? [id: Id, ...PathIds<Rest>] : []
type Call<Route, Args extends unknown[], Result> = (...args: [...PathIds<Route>, ...Args]) => Promise<Result>
type RecordArg<Sent> = Partial<Sent> extends Sent ? [record?: Sent] : [record: Sent]

/** Encodes an id as exactly one path segment, so that an id from a link cannot reach another route. */
export function segment(value: Id | null | undefined): string {
  const text = String(value ?? '')
  if (['', '.', '..'].includes(text)) throw new Error(`"${text}" is no id`)
  return encodeText(text)
}

/** Fills the route's placeholders from the leading arguments and returns the remaining ones. */
function resolveRoute(route: string, args: unknown[]) {
  const [method, template] = route.split(' ')
  const rest = [...args]
  return { method, path: template.replace(/\{\w+\}/g, () => segment(rest.shift() as Id)), rest }
}

interface DefineCall<Result, Reply, Sent> {
  <Route extends string>(route: Route): Call<Route, RecordArg<Sent>, Result> & Endpoint<Route, Sent, Reply>
  <Route extends string, Args extends unknown[], Built extends Sent>(
    route: Route,
    toRecord: (...args: Args) => Built,
  ): Call<Route, Args, Result> & Endpoint<Route, Built, Reply>
}

const defineCall =
  (options?: ApiRequestOptions, convert: (reply: Envelope<never>) => unknown = reply => reply) =>
  (route: string, toRecord = (...args: unknown[]) => args[0]) =>
  async (...args: unknown[]): Promise<unknown> => {
    const { method, path, rest } = resolveRoute(route, args)
    return convert(await apiRequest(method, path, toRecord(...rest) as object, options))
  }

/**
 * Defines a call: `createNote: call<Note, NoteDraft>()('POST /notes/{bookId}')`. `Reply` is the envelope's `data`,
 * `Sent` the body (for GET and DELETE, the query). The function takes the path's ids and then that record, or the
 * arguments of `toRecord`, from whose result `Sent` is then inferred.
 */
export const call = <Reply = unknown, Sent extends object = object>(options?: ApiRequestOptions) =>
  defineCall(options) as DefineCall<Envelope<Reply>, Reply, Sent>

/** Options of a call in which the service has a model write. */
export const writing = { timeout: 180_000 }

/** A `call` that reads a short list, `listCall<Note>()('GET /notes')`, whose `data` is always an array. */
export const listCall = <Item, Sent extends object = object>(options?: ApiRequestOptions) =>
  defineCall({ ...options, isRead: true }, (reply: Envelope<Listed<Item>>) => ({
    ...reply,
    data: readPage(reply.data).list,
  })) as DefineCall<Envelope<Item[]>, Listed<Item>, Sent>

/** A `call` that reads one page of a long list; `Fields` stand beside its rows. */
export const pageCall = <Item, Sent extends object = PageQuery, Fields = object>() =>
  defineCall({ isRead: true }, (reply: Envelope<Listed<Item>>) => ({
    ...reply,
    data: readPage(reply.data),
  })) as DefineCall<Envelope<Page<Item> & Fields>, Page<Item> & Fields, Sent>

/** Defines a call that returns a file. */
export const download = defineCall({
  responseType: 'blob',
  headers: { 'Content-Type': 'image/png', Pragma: 'No-cache', 'Cache-Control': 'no-cache' },
}) as DefineCall<Blob, never, object>

/** Declares the route and types of a hand-written function, for what `call` and `upload` cannot express. */
export const customCall =
  <Reply = unknown, Sent extends object = object>() =>
  <Route extends string, Run extends object>(_route: Route, run: Run): Run & Endpoint<Route, Sent, Reply> =>
    run

/** The same call with its result converted. */
export const mapResult = <Args extends unknown[], Result, Mapped, Route, Sent, Reply>(
  run: ((...args: Args) => Promise<Result>) & Endpoint<Route, Sent, Reply>,
  convert: (result: Result) => Mapped,
): ((...args: Args) => Promise<Mapped>) & Endpoint<Route, Sent, Reply> => {
  return async (...args: Args) => convert(await run(...args))
}

/** Drops falsy values, for calls where the service would take an empty string as a value. */
export const omitEmpty = <T extends object>(record: T): Partial<T> =>
  Object.fromEntries(Object.entries(record).filter(([, value]) => value)) as Partial<T>

/** A file, or its URL: blob:, data: or a path on the phone. */
export type LocalFile = Blob | string

/** Called with the fraction (0 to 1) of the file that has been sent. */
export type OnProgress = (fraction: number) => void

interface UploadForm<Part, Fields> {
  file: LocalFile
  /** The file's field name; "file" by default. */
  part?: Part
  /** Other form fields; null and undefined are left out. */
  fields?: Fields
  query?: object
  onProgress?: OnProgress
}

/** The form as the service receives it. */
type ReceivedForm<Part extends string, Fields> = Record<Part, File> & { [Name in keyof Fields]: string }

/**
 * Defines a multipart upload of one file:
 * `upload<Music>()('POST /agent/{agentId}/music', (file: LocalFile, name: string) => ({ file, fields: { name } }))`.
 * Only the envelope decides: code 0 succeeds and anything else throws an `ApiError`, whatever the HTTP status.
 */
export const upload =
  <Reply = unknown>(options: Pick<ApiRequestOptions, 'timeout' | 'isRepeatable'> = {}) =>
  <
    Route extends string,
    Args extends unknown[],
    Part extends string = 'file',
    Fields extends object = object,
  >(
    route: Route,
    toForm: (...args: Args) => UploadForm<Part, Fields>,
  ): Call<Route, Args, Envelope<Reply>> &
    Endpoint<Route, ReceivedForm<NoInfer<Part>, NoInfer<Fields>>, Reply> =>
  async (...args: unknown[]) => {
    const { path, rest } = resolveRoute(route, args)
    const { file, part = 'file', fields = {}, query, onProgress } = toForm(...(rest as Args))
    const url = withQuery(path, query)
    const form = new FormData()
    for (const [key, value] of Object.entries(fields)) if (value != null) form.append(key, String(value))
    const blob = typeof file === 'string' ? await (await fetch(file)).blob() : file
    await ensureReadable(blob)
    form.append(part, blob, blob instanceof File ? blob.name : `${part}.${extensionOf(blob)}`)
    return exchange<Reply>({
      method: 'POST',
      path,
      options,
      send: token => sendForm(url, uploadHeaders(token), form, options.timeout ?? 60_000, onProgress),
      isSuccess: ({ code }) => code === 0 || code === '0',
    })
  }

/** A chosen file that has since been changed, moved or deleted would fail like a lost connection. */
async function ensureReadable(file: Blob) {
  try {
    await file.slice(0, 1).arrayBuffer()
  } catch {
    throw new ApiError(0, { msg: t('errors.fileUnreadable'), data: null }, 'The file is unreadable')
  }
}

const extensionOf = ({ type }: Blob) => (type === 'audio/mpeg' ? 'mp3' : (/\/(\w+)/.exec(type)?.[1] ?? 'bin'))

/**
 * Defines a picture upload that returns the object path; a response without one is a failure. `toFields` takes the
 * arguments after the file.
 */
export const uploadImage = <
  Route extends string,
  Args extends unknown[] = [],
  Fields extends object = object,
>(
  route: Route,
  toFields?: (...args: Args) => Fields,
) =>
  mapResult(
    upload<string>({ isRepeatable: true })(route, (file: LocalFile, ...args: Args) => ({
      file,
      fields: toFields?.(...args),
    })),
    ({ data }) => {
      if (!data) throw new Error('The upload returned no path')
      return data
    },
  )

/** Defines a speech-to-text upload that returns the recognised text. */
export const transcribe = <Route extends string>(route: Route) =>
  mapResult(
    upload<{ text?: string } | null>({ isRepeatable: true })(
      route,
      (file: LocalFile, format: string = 'mp3') => ({
        file,
        part: 'audio',
        fields: { format },
      }),
    ),
    ({ data }) => data?.text ?? '',
  )
