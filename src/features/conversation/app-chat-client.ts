import { describeError } from '@/platform/log'
import { parseJson } from '@/utils/format/values'

export type ChatClientState = 'idle' | 'connecting' | 'ready' | 'error' | 'closed'

/** A text frame from the service; its other fields depend on `type`. */
export interface ChatServerMessage {
  type: string
  state?: string
  text?: string
  /** Turns of a trial chat. */
  limit?: number
  session_id?: string
  sessionId?: string
  [field: string]: unknown
}

export interface ChatClientError {
  code?: string
  message?: string
  reason?: string
  phase?: 'open' | 'hello'
  /** Type of the message that was not sent. */
  type?: string
  detail?: unknown
}

/** Passed with the state "connecting" while a reconnect is scheduled. */
export interface ReconnectInfo {
  reconnecting: true
  attempt: number
  maxAttempts: number
  lastError: ChatClientError | null
}

export interface ChatClientOptions {
  /** Called for every connection. The URL contains the login token: never log it. */
  url: () => string
  /** The requested audio format; `{ format: 'mp3' }` by default. */
  audioParams?: Record<string, unknown>
  autoReconnect?: boolean
  maxReconnectAttempts?: number
  /** Delay of the first reconnect in ms, doubled with every attempt. */
  reconnectBaseDelay?: number
  reconnectMaxDelay?: number
  connectTimeout?: number
  helloTimeout?: number
  heartbeatEnabled?: boolean
  heartbeatInterval?: number
  heartbeatTimeout?: number

  onStateChange?(state: ChatClientState, info?: unknown): void
  onHello?(message: ChatServerMessage): void
  /** The transcript of the user's speech. */
  onStt?(text: string): void
  onLlm?(message: ChatServerMessage): void
  onLive2d?(message: ChatServerMessage): void
  onTtsStart?(message: ChatServerMessage): void
  onTtsSentence?(text: string, message: ChatServerMessage): void
  onTtsStop?(message: ChatServerMessage): void
  onAudioFrame?(frame: ArrayBuffer): void
  onRisk?(message: ChatServerMessage): void
  onError?(error: unknown): void
  /** The socket closed unexpectedly; call `stopReconnect()` here to keep it closed. */
  onClose?(event: CloseEvent | ChatClientError): void
  onReconnect?(attempt: number): void
  onReconnectFailed?(): void
  onSendFail?(failure: unknown, message: ChatClientMessage): void
  /** Every message but "pong", after its own callback. */
  onMessage?(message: ChatServerMessage): void
}

interface ChatClientMessage {
  type: 'hello' | 'listen' | 'abort' | 'ping'
  [field: string]: unknown
}

type Timer = 'connect' | 'hello' | 'reconnect' | 'heartbeat' | 'watchdog'

/**
 * The WebSocket of one conversation: handshake, heartbeat and reconnects with backoff. It passes messages to the
 * callbacks without interpreting them.
 */
export class AppChatClient {
  state: ChatClientState = 'idle'
  /** Set by the hello; HTTP responses may replace it. */
  sessionId = ''
  lastError: ChatClientError | null = null
  readonly audioParams: Record<string, unknown>

  private socket?: WebSocket
  private queue: string[] = []
  private attempt = 0
  private stopped = false
  private readonly timers = new Map<Timer, ReturnType<typeof setTimeout>>()

  constructor(private readonly options: ChatClientOptions) {
    this.audioParams = { format: 'mp3', ...options.audioParams }
  }

  get isReady() {
    return this.state === 'ready'
  }

  connect() {
    this.attempt = 0
    this.stopped = false
    this.open()
  }

  /** Pings an open socket or reconnects a closed one. Call it when the page is shown or the network returns. */
  revive(): boolean {
    if (this.stopped) return false
    if (this.isReady) this.ping()
    else if (this.state !== 'connecting') this.connect()
    return true
  }

  /** Queues the text until the handshake is done. */
  sendText(text: string) {
    const trimmed = text.trim()
    if (!trimmed) return
    if (this.isReady) this.send({ type: 'listen', state: 'detect', source: 'text', text: trimmed })
    else this.queue.push(trimmed)
  }

  startListen(mode = 'manual') {
    if (this.isReady) this.send({ type: 'listen', state: 'start', mode })
  }

  stopListen() {
    if (this.isReady) this.send({ type: 'listen', state: 'stop' })
  }

  abort() {
    if (this.isReady) this.send({ type: 'abort' })
  }

  sendAudioFrame(frame: ArrayBuffer) {
    if (!this.isReady) return
    try {
      this.write(frame)
    } catch (error) {
      console.warn('[chat] 发送音频帧失败', describeError(error))
    }
  }

  /** Keeps an open socket, but does not reconnect until `connect()` is called. */
  stopReconnect() {
    this.stopped = true
    this.stopTimers('reconnect')
  }

  /**
   * Pings, and closes at the next frame: the connection is alive, so the texts have arrived. A dead socket is discarded
   * without a change of state.
   */
  closeOnAnswer() {
    const { socket } = this
    if (!this.isReady || !socket) return this.close()
    this.stopped = true
    this.stopTimers()
    socket.onclose = null
    socket.onmessage = () => this.close()
    this.ping()
    this.startTimer('watchdog', this.options.heartbeatTimeout || 10_000, () => this.discard())
  }

  close() {
    this.stopped = true
    this.stopTimers()
    this.queue = []
    const { socket } = this
    this.socket = undefined
    socket?.close()
    this.setState('closed')
  }

  private setState(state: ChatClientState, info?: unknown) {
    this.state = state
    this.options.onStateChange?.(state, info)
  }

  private startTimer(name: Timer, delay: number, action: () => void) {
    this.stopTimers(name)
    this.timers.set(name, setTimeout(action, delay))
  }

  /** Stops all timers when no name is given. */
  private stopTimers(...names: Timer[]) {
    for (const name of names.length ? names : [...this.timers.keys()]) {
      clearTimeout(this.timers.get(name))
      this.timers.delete(name)
    }
  }

  private open() {
    this.stopTimers()
    this.discard()
    this.setState('connecting')
    this.startTimer('connect', this.options.connectTimeout || 10_000, () =>
      this.timeOut({ code: 'SOCKET_OPEN_TIMEOUT', message: 'WebSocket open timeout', phase: 'open' }),
    )
    const socket = new WebSocket(this.options.url())
    this.socket = socket
    socket.binaryType = 'arraybuffer'
    // Ignores events of a socket that was replaced.
    const current =
      <E>(action: (event: E) => void) =>
      (event: E) => {
        if (this.socket === socket) action(event)
      }
    socket.onopen = current(() => this.sendHello())
    socket.onmessage = current((event: MessageEvent) => this.receive(event.data))
    socket.onerror = current((event: Event) => this.fail(event))
    socket.onclose = current((event: CloseEvent) => this.handleClose(event))
  }

  private sendHello() {
    this.stopTimers('connect')
    this.startTimer('hello', this.options.helloTimeout || 12_000, () =>
      this.timeOut({ code: 'HELLO_TIMEOUT', message: 'WebSocket hello timeout', phase: 'hello' }),
    )
    this.send({ type: 'hello', version: 1, transport: 'websocket', audio_params: this.audioParams })
  }

  private receive(data: unknown) {
    this.stopTimers('watchdog')
    if (data instanceof ArrayBuffer) return this.options.onAudioFrame?.(data)
    const message = parse(data)
    if (!message || message.type === 'pong') return
    this.dispatch(message)
    this.options.onMessage?.(message)
  }

  private dispatch(message: ChatServerMessage) {
    const { options } = this
    switch (message.type) {
      case 'hello':
        return this.handleHello(message)
      case 'stt':
        return options.onStt?.(message.text ?? '')
      case 'llm':
        return options.onLlm?.(message)
      case 'live2d':
        return options.onLive2d?.(message)
      case 'tts':
        return this.dispatchSpeech(message)
      case 'risk':
        return options.onRisk?.(message)
      case 'error':
        return this.fail(message)
    }
  }

  private dispatchSpeech(message: ChatServerMessage) {
    const { options } = this
    const { state = '' } = message
    if (!['start', 'sentence_start', 'sentence', 'sentence_end', 'stop'].includes(state)) return
    if (state === 'start') options.onTtsStart?.(message)
    const text = message.text ?? message.content ?? message.sentence
    if (text && typeof text === 'string') options.onTtsSentence?.(text, message)
    if (state === 'stop') options.onTtsStop?.(message)
  }

  private handleHello(message: ChatServerMessage) {
    this.stopTimers('hello')
    this.sessionId = message.session_id || message.sessionId || this.sessionId
    this.lastError = null
    this.attempt = 0
    this.scheduleHeartbeat()
    this.setState('ready', { sessionId: this.sessionId })
    this.options.onHello?.(message)
    for (const text of this.queue.splice(0)) this.sendText(text)
  }

  private scheduleHeartbeat() {
    if (this.options.heartbeatEnabled === false) return
    this.startTimer('heartbeat', this.options.heartbeatInterval || 45_000, () => {
      this.scheduleHeartbeat()
      if (this.isReady) this.ping()
    })
  }

  private ping() {
    try {
      this.write(JSON.stringify({ type: 'ping' }))
    } catch {
      return this.reopen('heartbeat_send_failed')
    }
    // Any incoming frame cancels the watchdog.
    if (!this.timers.has('watchdog'))
      this.startTimer('watchdog', this.options.heartbeatTimeout || 10_000, () =>
        this.reopen('heartbeat_timeout'),
      )
  }

  /** Replaces a dead socket at once, without reporting an error. */
  private reopen(reason: string) {
    if (this.stopped) return
    this.lastError = { code: 'CONNECTION_DEAD', message: reason, reason }
    this.discard(reason)
    this.attempt = 0
    this.open()
  }

  private timeOut(error: ChatClientError) {
    const { socket } = this
    this.fail(error)
    if (this.socket !== socket) return // the caller closed or reconnected meanwhile
    // Without a network the close event comes much later, so do not wait for it.
    this.discard(error.message)
    this.handleClose(error)
  }

  private fail(error: unknown) {
    this.lastError = normalize(error)
    this.setState('error', error)
    this.options.onError?.(error)
  }

  private handleClose(event: CloseEvent | ChatClientError) {
    this.stopTimers()
    this.socket = undefined
    this.options.onClose?.(event)
    const { autoReconnect, maxReconnectAttempts = 5 } = this.options
    if (autoReconnect !== false && !this.stopped && this.attempt < maxReconnectAttempts)
      return this.reconnect(maxReconnectAttempts)
    this.setState('closed', event)
    if (this.attempt >= maxReconnectAttempts) this.options.onReconnectFailed?.()
  }

  private reconnect(maxAttempts: number) {
    const { reconnectBaseDelay, reconnectMaxDelay } = this.options
    const attempt = ++this.attempt
    const delay = Math.min(reconnectMaxDelay || 15_000, (reconnectBaseDelay || 1200) * 2 ** (attempt - 1))
    this.startTimer('reconnect', delay, () => this.open())
    const info: ReconnectInfo = { reconnecting: true, attempt, maxAttempts, lastError: this.lastError }
    this.setState('connecting', info)
    this.options.onReconnect?.(attempt)
  }

  private discard(reason = 'WebSocket connection discarded') {
    const { socket } = this
    this.socket = undefined
    socket?.close(4000, reason)
  }

  private send(message: ChatClientMessage) {
    try {
      this.write(JSON.stringify(message))
    } catch (error) {
      console.warn('[chat] 发送消息失败', message.type, describeError(error))
      this.fail({
        code: 'SEND_FAILED',
        message: 'WebSocket send failed',
        detail: error,
        type: message.type,
      })
      this.options.onSendFail?.(error, message)
    }
  }

  /** A closing WebSocket silently drops data; this throws instead. */
  private write(data: string | ArrayBuffer) {
    if (this.socket?.readyState !== WebSocket.OPEN) throw new Error('WebSocket is not open')
    this.socket.send(data)
  }
}

function parse(data: unknown): ChatServerMessage | undefined {
  const message = parseJson(data as string) as ChatServerMessage | null | undefined
  return message?.type ? message : undefined
}

function normalize(error: unknown): ChatClientError | null {
  if (!error) return null
  if (typeof error === 'string') return { message: error }
  const { code, message, reason } = error as ChatClientError
  return code || message || reason ? error : { detail: error }
}
