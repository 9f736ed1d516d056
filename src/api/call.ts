import {
  apiRequest,
  sendRequest,
  uploadWithProgress,
  toApiError,
  uploadHeaders,
  type ApiRequestOptions,
  type Envelope,
} from './http'

export type Id = string | number

type Ids<P extends string> = P extends `${string}{${string}}${infer Rest}` ? [id: Id, ...Ids<Rest>] : []

/** One value as one segment of a path: an id from a link must not lead to another call. */
export function segment(value: Id | null | undefined): string {
  const text = String(value ?? '')
  if (['', '.', '..'].includes(text)) throw new Error(`"${text}" is no id`)
  return encodeURIComponent(text)
}

const caller =
  <Result>(options?: ApiRequestOptions) =>
  <P extends string, A extends unknown[] = [record?: object]>(route: P, send?: (...args: A) => object) => {
    const [verb, path] = route.split(' ')
    const count = path.split('{').length - 1
    return async (...args: [...Ids<P>, ...A]): Promise<Result> => {
      let n = 0
      const url = path.replace(/\{\w+\}/g, () => segment(args[n++] as Id))
      const own = args.slice(count) as unknown as A
      return apiRequest(verb, url, send ? send(...own) : (own[0] as object), options)
    }
  }

/**
 * A call of the service in one line: ``getAgentConfig: call<AgentConfig>()('GET /agent/{id}')``.
 * Its function takes the ids of the path, then the record to send, or what `send` turns into it.
 */
export const call = <Reply = any>(options?: ApiRequestOptions) => caller<Envelope<Reply>>(options)

/** A call that gives a file; show it by `URL.createObjectURL`. */
export const download = caller<Blob>({
  responseType: 'blob',
  headers: { 'Content-Type': 'image/png', Pragma: 'No-cache', 'Cache-Control': 'no-cache' },
})

/** The record without its empty values, for calls where an empty text would count as one. */
export const omitEmpty = <T extends object>(record: T): Partial<T> =>
  Object.fromEntries(Object.entries(record).filter(([, value]) => value)) as Partial<T>

/** A file to send, or where it lies: a blob: or data: address, a path of the phone. */
export type LocalFile = Blob | string

export interface UploadOptions {
  /** Name of the file's part, "file" unless given. */
  part?: string
  /** More parts; absent ones are left out. */
  fields?: Record<string, Id | boolean | null | undefined>
  timeout?: number
  /** Hears how much of the file (0 to 1) has gone out. */
  onProgress?: (part: number) => void
}

/**
 * Sends one file as a form. The envelope alone judges the reply: code 0 gives it, anything else throws an
 * `ApiError`, whatever the HTTP status. An expired login ends no session here.
 */
export async function upload<Reply = any>(
  path: string,
  file: LocalFile,
  { part = 'file', fields = {}, timeout = 60_000, onProgress }: UploadOptions = {},
): Promise<Envelope<Reply>> {
  const headers = uploadHeaders()
  const form = new FormData()
  for (const [key, value] of Object.entries(fields)) if (value != null) form.append(key, String(value))
  const blob = typeof file === 'string' ? await (await fetch(file)).blob() : file
  const name = blob instanceof File ? blob.name : `${part}.${/\/(\w+)/.exec(blob.type)?.[1] ?? 'bin'}`
  form.append(part, blob, name)
  const { status, body } = onProgress
    ? await uploadWithProgress(path, headers, form, timeout, onProgress)
    : await sendRequest(path, { method: 'POST', headers, body: form }, { timeout })
  if (body?.code === 0 || body?.code === '0') return body
  throw toApiError(status, body)
}

/** Sends a picture and gives its object path. */
export const uploadImage = async (path: string, file: LocalFile, fields?: UploadOptions['fields']) =>
  (await upload<string>(path, file, { fields })).data

/** Sends a recording and gives the words in it. */
export const transcribe = async (path: string, file: LocalFile, format = 'mp3'): Promise<string> =>
  (await upload<{ text?: string }>(path, file, { part: 'audio', fields: { format } })).data.text ?? ''
