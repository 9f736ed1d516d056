import { randomUUID } from 'node:crypto'
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http'
import type { Duplex } from 'node:stream'
import { fileURLToPath } from 'node:url'
import { getRequestListener, type HttpBindings } from '@hono/node-server'
import { RESPONSE_ALREADY_SENT } from '@hono/node-server/utils/response'
import { Hono, type Context } from 'hono'
import { cors } from 'hono/cors'
import { WebSocketServer, type WebSocket } from 'ws'
import type { ReplyOf, Route, SentTo } from '../src/api/routes'
import { jsonFor, type Line, type WithLines } from './language'
import { toReply, toRow } from './server/database'
import { sampleDocument } from './server/documents'
import { partOf, serveFile } from './server/files'
import { sampleUserId, State, type User } from './state'
import { studioFile } from './studio/thread'
import { drawSamplePhoto } from './vault/pictures'
import { drawPortrait } from './world/portrait'

/** A request as a handler sees it. */
export interface Call {
  params: Record<string, string>
  query: Record<string, string>
  /** JSON body, or the fields and files of a form. */
  body: unknown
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
  query: R extends `${'GET' | 'DELETE'} ${string}` ? AsQuery<Pick<SentTo<R>, keyof SentTo<R>>> : Call['query']
  body: SentTo<R>
}

/** Returns the `data` of the envelope, or a whole `Response`. */
type Handler<R extends Route> = (
  call: CallTo<R>,
) => WithLines<ReplyOf<R>> | Response | Promise<WithLines<ReplyOf<R>> | Response>

/** Thrown by a handler: the reply carries this code, and the app shows the message. */
export class Refusal extends Error {
  constructor(
    readonly code: number | string,
    readonly reason: Line,
    readonly data: unknown = null,
  ) {
    super(reason.en)
  }
}

/** The absolute URL of a stored file. */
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
  /** Milliseconds before the reply. */
  delay?: number
  /** Closes the connection without a reply; the handler does not run. */
  drop?: boolean
  /** The handler runs, but its reply breaks off. */
  lose?: boolean
}

/** What a test has scripted in place of the handler's reply; undefined if the handler is to run. */
async function scriptedReply(context: Context, { delay, drop, status, code, msg = '', data }: Script) {
  if (delay) await new Promise(resolve => setTimeout(resolve, delay))
  if (drop) {
    context.env.incoming.socket.destroy()
    return context.body(null)
  }
  if (status || code !== undefined || data !== undefined)
    return context.json({ code: code ?? 0, msg, data: data ?? null }, (status ?? 200) as 200)
}

/** Without its headers, the browser would send the request again by itself. */
function breakOff(reply: ServerResponse) {
  reply.writeHead(200, { 'Content-Type': 'application/json', 'Content-Length': 99 })
  reply.write('{', () => reply.destroy())
  return RESPONSE_ALREADY_SENT
}

export interface ServiceOptions {
  /** The folder of the built app. */
  dist?: string
}

const sampleFolder = fileURLToPath(new URL('./sample/', import.meta.url))

const loopback = /^(https?:\/\/)?(localhost|127\.0\.0\.1|\[::1\])(:\d+)?$/

/** Keeps other sites out: by their origin, and by the host name if they point their DNS at this machine. */
const isFromLoopback = ({ headers: { host = '', origin = host } }: IncomingMessage) =>
  loopback.test(host) && loopback.test(origin)

const segmentKinds = (path: string) => path.replace(/[^/]+/g, segment => (segment.includes('{') ? '1' : '0'))

/** The router takes the first match, so `/agent/list` must come before `/agent/{agentId}`. */
const literalsFirst = (one: { path: string }, other: { path: string }) =>
  segmentKinds(one.path).localeCompare(segmentKinds(other.path))

/**
 * The server under the local stand-in for the operator's service; `LocalService` adds the routes. All state is in
 * memory. A test scripts replies: `service.next('GET /agent/list', { code: 500, msg: '…' })`.
 */
export class Service {
  readonly state = new State()
  /** Every request to a known route, the oldest first. */
  readonly log: { route: Route; query: Record<string, string>; body: Record<string, unknown> }[] = []
  /** Calls that have no handler. */
  readonly unknownCalls: string[] = []
  readonly files = new Map<string, { bytes: Uint8Array<ArrayBuffer>; type: string }>()
  private readonly handlers: {
    verb: string
    path: string
    reply: (context: Context) => Promise<Response>
  }[] = []
  private readonly scripts = new Map<string, Script[]>()
  private readonly sockets = new Map<string, (call: SocketCall) => void>()
  private readonly socketServer = new WebSocketServer({ noServer: true })
  protected readonly app = new Hono<{ Bindings: HttpBindings }>()
  private server?: Server
  port = 0

  constructor(private readonly options: ServiceOptions = {}) {
    const { app } = this
    app.use((context, next) =>
      isFromLoopback(context.env.incoming) ? next() : Promise.resolve(context.text('loopback only', 403)),
    )
    app.use(cors({ allowHeaders: ['*', 'Authorization'] }))
    // Uploads are served from the app's own origin, so nothing under /chat may run as a document.
    app.use('/chat/*', async (context, next) => {
      await next()
      const range = context.req.header('range')
      if (range) context.res = await partOf(context.res, range)
      context.header('Content-Security-Policy', 'sandbox')
      context.header('X-Content-Type-Options', 'nosniff')
    })
    app.get('/chat/oss/image', context => this.sendStoredFile(context))
    for (const path of ['/docs/', '/:name{quenvale-.+\\.html}', '/vesmoro-voice-clone-guide.html'])
      app.get(path, context => context.html(sampleDocument(context.req.query('lang'))))
    app.notFound(context =>
      context.req.path.startsWith('/chat/') ? this.refuseUnknownRoute(context) : this.sendAppFile(context),
    )
  }

  /** The sample user, so that a test can pass the service to a `userSlice`. */
  get user(): User {
    return this.state.users.find(({ id }) => id === sampleUserId)!
  }

  /**
   * Handles a route of the catalogue for signed-in users. The handler gets the body as a database would keep it: see
   * `toRow`. Call it before `listen`, in any order.
   */
  on<R extends Route>(route: R, handler: Handler<NoInfer<R>>, { isPublic = false, keepsFlags = false } = {}) {
    const [verb, path] = route.split(' ')
    const reply = async (context: Context) => {
      const query = context.req.query()
      const body = await readBody(context)
      this.log.push({ route, query, body })
      const script = this.scripts.get(route)?.shift() ?? {}
      const scripted = await scriptedReply(context, script)
      if (scripted) return scripted

      const token = (context.req.header('authorization') ?? '').replace('Bearer ', '')
      const user = this.state.userOfToken(token)
      const locale = (context.req.header('x-locale') ?? 'zh_CN').replace('_', '-')
      this.state.locales.set(token, locale)
      const send = (json: string) => context.body(json, 200, { 'Content-Type': 'application/json' })
      try {
        if (!user && !isPublic)
          throw new Refusal(401, {
            zh: '登录已过期，请重新登录',
            en: 'Your session has ended. Please log in again',
          })
        const stamped = verb === 'PUT' ? { ...body, updateDate: Date.now() } : body
        const call: Call = {
          params: context.req.param(),
          query,
          body: isJson(context) ? toRow(stamped, { keepsFlags }) : body,
          user: user!,
          token,
          locale,
          state: this.state,
          service: this,
          context,
        }
        const data = await handler(call as CallTo<R>)
        if (script.lose) return breakOff(context.env.outgoing)
        if (data instanceof Response) return data
        return send(toReply({ locale }, data ?? null))
      } catch (error) {
        if (error instanceof Refusal)
          return send(jsonFor({ locale }, { code: error.code, msg: error.reason, data: error.data }))
        console.error(`[service] ${route}`, error)
        return context.json({ code: 500, msg: (error as Error).message, data: null }, 500)
      }
    }
    this.handlers.push({ verb, path, reply })
  }

  /** The same for a route that visitors may call, too. */
  onPublic<R extends Route>(route: R, handler: Handler<NoInfer<R>>) {
    this.on(route, handler, { isPublic: true })
  }

  /** Scripts the reply to the route's next request. With only a `delay`, the handler still replies. */
  next(route: Route, script: Script) {
    this.scripts.set(route, [...(this.scripts.get(route) ?? []), script])
  }

  /** Handles a WebSocket under `/chat` + path. */
  onSocket(path: string, handler: (call: SocketCall) => void) {
    this.sockets.set('/chat' + path, handler)
  }

  /** Stores a file and returns its object path for `/oss/image`. */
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

  /** An upload, or a sample that is drawn when it is asked for. */
  private async findFile(objectPath: string) {
    const drawing = drawSamplePhoto(objectPath) ?? (await drawPortrait(objectPath))
    if (drawing) return { bytes: Buffer.from(drawing), type: 'image/svg+xml' }
    return objectPath.startsWith('studio/') ? studioFile(objectPath) : this.files.get(objectPath)
  }

  private async sendStoredFile(context: Context) {
    const objectPath = context.req.query('objectPath') ?? ''
    const file = await this.findFile(objectPath)
    if (file)
      return context.body(file.bytes, 200, { 'Content-Type': file.type, 'Cache-Control': 'max-age=3600' })
    return (
      (await serveFile(sampleFolder, objectPath)) ?? context.json({ code: 404, msg: 'no such file' }, 404)
    )
  }

  private refuseUnknownRoute(context: Context) {
    const route = `${context.req.method} ${context.req.path.slice('/chat'.length)}`
    this.unknownCalls.push(route)
    return context.json({ code: 404, msg: `There is no route ${route}` }, 404)
  }

  protected async sendAppFile(context: Context) {
    const { dist } = this.options
    const path = context.req.path.replace(/^\/mobile\/images\//, '/static/').replace(/^\/$/, '/index.html')
    const file = dist && (await serveFile(dist, path))
    if (!file) return context.text('not found', 404)
    if (path.startsWith('/assets/')) file.headers.set('Cache-Control', 'max-age=31536000, immutable')
    return file
  }

  private upgrade(request: IncomingMessage, connection: Duplex, head: Buffer) {
    const [path, search] = request.url!.split(/\?(.*)/)
    const handler = this.sockets.get(path)
    if (!handler || !isFromLoopback(request)) return connection.destroy()
    const query = Object.fromEntries(new URLSearchParams(search))
    this.socketServer.handleUpgrade(request, connection, head, socket => {
      socket.on('error', error => console.error(`[service] ${path}`, error.message))
      handler({ socket, query, state: this.state, service: this })
    })
  }

  async listen(port = 0): Promise<this> {
    for (const { verb, path, reply } of this.handlers.splice(0).sort(literalsFirst))
      this.app.on(verb, '/chat' + path.replace(/\{(\w+)\}/g, ':$1'), reply)
    this.server = createServer(getRequestListener(this.app.fetch))
    this.server.on('upgrade', this.upgrade.bind(this))
    await new Promise<void>((resolve, reject) => {
      this.server!.once('error', reject).listen(port, '127.0.0.1', resolve)
    })
    this.port = (this.server.address() as { port: number }).port
    return this
  }

  async close() {
    for (const socket of this.socketServer.clients) socket.terminate()
    this.server?.closeAllConnections()
    await new Promise(resolve => this.server?.close(resolve))
  }
}

const isJson = ({ req }: Context) => !!req.header('content-type')?.includes('json')

async function readBody(context: Context) {
  const type = context.req.header('content-type') ?? ''
  if (type.includes('multipart/form-data')) return context.req.parseBody()
  if (type.includes('json')) return context.req.json().catch(() => ({}))
  return {}
}
