import { randomUUID } from 'node:crypto'
import { readFile } from 'node:fs/promises'
import { createServer, type Server } from 'node:http'
import { extname, join, normalize } from 'node:path'
import { fileURLToPath } from 'node:url'
import { getRequestListener } from '@hono/node-server'
import { Hono, type Context } from 'hono'
import { cors } from 'hono/cors'
import { WebSocketServer, type WebSocket } from 'ws'
import type { ReplyOf, Route, SentTo } from '../src/api/routes'
import { Calls } from './chat/call'
import { Chat } from './chat/chat'
import { sampleDocument } from './documents'
import { sampleUserId, State, type User } from './state'
import { routes } from './routes'

/** What a handler gets of a request. */
export interface Call {
  params: Record<string, string>
  query: Record<string, string>
  /** JSON body, or the fields and files of a form. */
  body: any
  /** Present unless the route is public. */
  user: User
  token: string
  locale: string
  state: State
  service: Service
  context: Context
}

type PathParams<Path> = Path extends `${string}{${infer Name}}${infer Rest}` ? Name | PathParams<Rest> : never
type AsQuery<Sent> = { [Name in keyof Sent]: NonNullable<Sent[Name]> extends string ? Sent[Name] : string }

/** A request to one route, typed by the app's catalogue of calls. */
export type CallTo<R extends Route> = Omit<Call, 'params' | 'query' | 'body'> & {
  params: Record<PathParams<R>, string>
  query: R extends `${'GET' | 'DELETE'} ${string}` ? AsQuery<SentTo<R>> : Call['query']
  body: SentTo<R>
}

/** Returns the `data` of the envelope, or a whole `Response`. */
export type Handler<R extends Route> = (
  call: CallTo<R>,
) => ReplyOf<R> | Response | Promise<ReplyOf<R> | Response>

/** A refusal with the service's own code and the sentence that the app shows. */
export class Refusal extends Error {
  constructor(
    readonly code: number | string,
    message: string,
  ) {
    super(message)
  }
}

/** The address of a kept file, as replies give it. */
export const fileUrl = ({ context }: Pick<Call, 'context'>, path: string) =>
  `${new URL(context.req.url).origin}/chat/oss/image?objectPath=${encodeURIComponent(path)}`

export interface SocketCall {
  socket: WebSocket
  query: Record<string, string>
  state: State
  service: Service
}

interface Script {
  code?: number | string
  msg?: string
  data?: unknown
  status?: number
  /** ms before the answer. */
  delay?: number
  /** Closes the line without an answer. */
  drop?: boolean
}

const types: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript',
  '.css': 'text/css',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.webp': 'image/webp',
  '.mp3': 'audio/mpeg',
  '.json': 'application/json',
  '.woff2': 'font/woff2',
}

/**
 * The local stand-in for the operator's service. It keeps everything in memory and listens on loopback only.
 * A test makes its own and scripts it: `service.next('GET /agent/list', { code: 500, msg: '…' })`.
 */
export class Service {
  readonly state = new State()
  /** The dolls' end of the conversation socket; a test can write its part. */
  readonly chat = new Chat()
  readonly calls = new Calls()
  /** Every call that arrived, as "GET /agent/list", the oldest first. */
  readonly log: { route: string; query: Record<string, string>; body: any }[] = []
  /** Calls that have no handler. */
  readonly unknownCalls: string[] = []
  readonly files = new Map<string, { bytes: Uint8Array<ArrayBuffer>; type: string }>()
  private readonly scripts = new Map<string, Script[]>()
  private readonly sockets = new Map<string, (call: SocketCall) => void>()
  private readonly lines = new WebSocketServer({ noServer: true })
  private readonly app = new Hono()
  private server?: Server
  port = 0

  constructor(private readonly options: { dist?: string } = {}) {
    this.app.use('*', cors({ origin: origin => origin, allowHeaders: ['*', 'Authorization'] }))
    for (const add of routes) add(this)
    this.app.get('/chat/oss/image', context => this.sendFile(context, context.req.query('objectPath') ?? ''))
    this.app.all('/chat/*', context => {
      const route = `${context.req.method} ${context.req.path.slice(5)}`
      this.unknownCalls.push(route)
      return context.json({ code: 404, msg: `${route} is not built yet` }, 404)
    })
    this.app.get('/mobile/images/*', context =>
      this.sendStatic(join('static', context.req.path.slice('/mobile/images/'.length))),
    )
    for (const path of ['/docs/', '/:name{quenvale-.+\\.html}'])
      this.app.get(path, context => context.html(sampleDocument(context.req.query('lang'))))
    this.app.get('*', context => this.sendStatic(context.req.path))
  }

  /** The sample user, so that a test can pass the service to a `userSlice`. */
  get user(): User {
    return this.state.users.find(({ id }) => id === sampleUserId)!
  }

  /** Answers a call of the catalogue: `service.on('GET /agent/{id}', ({ params }) => …)` gives the reply's data. */
  on<R extends Route>(route: R, handler: Handler<NoInfer<R>>, { isPublic = false } = {}) {
    const [verb, path] = route.split(' ')
    this.app.on(verb, '/chat' + path.replace(/\{(\w+)\}/g, ':$1'), async context => {
      const query = context.req.query()
      const body = await readBody(context)
      this.log.push({ route, query, body })
      const script = this.scripts.get(route)?.shift()
      if (script?.delay) await new Promise(resolve => setTimeout(resolve, script.delay))
      if (script?.drop) {
        ;(context.env as any).incoming.socket.destroy()
        return context.body(null)
      }
      if (script && (script.code !== undefined || script.status || script.data !== undefined))
        return context.json(
          { code: script.code ?? 0, msg: script.msg ?? '', data: script.data ?? null },
          (script.status ?? 200) as 200,
        )
      const token = (context.req.header('authorization') ?? '').replace('Bearer ', '')
      const user = this.state.userOfToken(token)
      if (!user && !isPublic) return context.json({ code: 401, msg: '登录已过期，请重新登录', data: null })
      const locale = (context.req.header('x-locale') ?? 'zh_CN').replace('_', '-')
      try {
        const call = {
          params: context.req.param() as Record<string, string>,
          query,
          body,
          user: user!,
          token,
          locale,
          context,
        }
        const data = await handler({ ...call, state: this.state, service: this } as unknown as CallTo<R>)
        return data instanceof Response ? data : context.json({ code: 0, msg: 'success', data: data ?? null })
      } catch (error) {
        if (error instanceof Refusal)
          return context.json({ code: error.code, msg: error.message, data: null })
        console.error(`[service] ${route}`, error)
        return context.json({ code: 500, msg: (error as Error).message, data: null }, 500)
      }
    })
  }

  /** The next call of this route is answered as the script says; a mere delay lets the handler answer. */
  next(route: Route, script: Script) {
    this.scripts.set(route, [...(this.scripts.get(route) ?? []), script])
  }

  /** Answers a WebSocket under `/chat` + path. */
  onSocket(path: string, handler: (call: SocketCall) => void) {
    this.sockets.set('/chat' + path, handler)
  }

  /** Keeps a file and gives its object path, under which `/oss/image` sends it. */
  keepFile(bytes: Uint8Array<ArrayBuffer>, type: string, folder = 'upload'): string {
    const path = `${folder}/${randomUUID()}.${type.split('/')[1]?.split('+')[0] ?? 'bin'}`
    this.files.set(path, { bytes, type })
    return path
  }

  async keepUpload(file: File, folder?: string): Promise<string> {
    return this.keepFile(
      new Uint8Array(await file.arrayBuffer()),
      file.type || 'application/octet-stream',
      folder,
    )
  }

  private async sendFile(context: Context, objectPath: string) {
    const file = this.files.get(objectPath)
    if (file)
      return new Response(file.bytes, {
        headers: { 'Content-Type': file.type, 'Cache-Control': 'max-age=3600' },
      })
    const sample = await this.read(fileURLToPath(new URL('./sample/', import.meta.url)), objectPath)
    return sample ?? context.json({ code: 404, msg: 'no such file' }, 404)
  }

  private async sendStatic(path: string) {
    const { dist } = this.options
    const reply = dist && (await this.read(dist, path === '/' ? 'index.html' : path))
    return reply || new Response('not found', { status: 404 })
  }

  private async read(folder: string, path: string) {
    try {
      const inside = normalize('/' + decodeURIComponent(path)) // never above the folder
      const headers = { 'Content-Type': types[extname(inside)] ?? 'application/octet-stream' }
      return new Response(await readFile(join(folder, inside)), { headers })
    } catch {
      return undefined
    }
  }

  async listen(port = 0): Promise<this> {
    this.server = createServer(getRequestListener(this.app.fetch))
    this.server.on('upgrade', (request, line, head) => {
      const url = new URL(request.url!, 'http://local')
      const handler = this.sockets.get(url.pathname)
      if (!handler) return line.destroy()
      this.lines.handleUpgrade(request, line, head, socket =>
        handler({ socket, query: Object.fromEntries(url.searchParams), state: this.state, service: this }),
      )
    })
    await new Promise<void>((resolve, reject) => {
      this.server!.once('error', reject).listen(port, '127.0.0.1', resolve)
    })
    this.port = (this.server.address() as { port: number }).port
    return this
  }

  async close() {
    for (const line of this.lines.clients) line.terminate()
    this.server?.closeAllConnections()
    await new Promise(resolve => this.server?.close(resolve))
  }
}

async function readBody(context: Context) {
  const type = context.req.header('content-type') ?? ''
  if (type.includes('multipart/form-data')) return context.req.parseBody()
  if (type.includes('json')) return context.req.json().catch(() => ({}))
  return {}
}
