import { apiRequest, exchange, uploadHeaders, type ApiRequestOptions, type Envelope } from './http'

type Ids<P extends string> = P extends `${string}{${string}}${infer Rest}`
  ? [id: string | number, ...Ids<Rest>]
  : []

/** One value as one segment of a path: an id from a link must not lead to another call. */
export function segment(value: string | number): string {
  const text = String(value)
  if (text === '.' || text === '..' || text === '') throw new Error(`"${text}" is no id`)
  return encodeURIComponent(text)
}

/**
 * A call of the service in one line: ``getAgentConfig: call<AgentConfig>()('GET /agent/{id}')``.
 * Its function takes the ids of the path, then the record to send, or what `send` turns into it.
 */
export const call =
  <Reply = any>() =>
  <P extends string, A extends unknown[] = [record?: object]>(
    route: P,
    send?: (...args: A) => unknown,
    options?: ApiRequestOptions,
  ) => {
    const [verb, path] = route.split(' ')
    const count = path.split('{').length - 1
    return async (...args: [...Ids<P>, ...A]): Promise<Envelope<Reply>> => {
      let n = 0
      const url = path.replace(/\{\w+\}/g, () => segment(args[n++] as string))
      const own = args.slice(count) as unknown as A
      return apiRequest(verb, url, send ? send(...own) : own[0], options)
    }
  }

export interface Upload {
  /** Name of the file's part, "file" unless given. */
  name?: string
  fields?: Record<string, string>
  timeout?: number
}

/** Sends one file as a form and gives the reply as it came; the caller judges status and code. */
export async function upload(
  path: string,
  file: Blob,
  { name = 'file', fields = {}, timeout = 60_000 }: Upload = {},
) {
  const form = new FormData()
  for (const [key, value] of Object.entries(fields)) form.append(key, value)
  form.append(name, file, (file as File).name ?? name)
  return exchange(path, { method: 'POST', headers: uploadHeaders(), body: form }, { timeout })
}
