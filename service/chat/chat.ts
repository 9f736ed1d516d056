import { findAgent, type Agent } from '../agents'
import { lineFor, type Line } from '../language'
import type { SocketCall } from '../service'
import { onMessage, type SocketMessage } from '../server/sockets'
import { slice, type State, type User } from '../state'
import { quotaCloseReason, spend } from './allowance'
import { answer } from './answers'
import { addRow, chatsOf, currentSession } from './history'
import type { ChatSession } from './rows'
import { soundOf } from './voice'

/**
 * One step of a script. A number waits that many milliseconds and a promise until it resolves; messages and bytes
 * are sent; a function is called with the connection, and a message or bytes that it returns are sent.
 */
export type Step =
  number | PromiseLike<unknown> | SocketMessage | Uint8Array | ((connection: ChatConnection) => unknown)

export const start = { type: 'tts', state: 'start' }
export const stop = { type: 'tts', state: 'stop' }
/** One sentence of a reply, as text and as sound. */
export const say = (text: string): Step[] => [
  { type: 'tts', state: 'sentence_start', text },
  connection => connection.voice(text),
  { type: 'tts', state: 'sentence_end' },
]
/** "regenerated" and "superseded" withdraw the reply, "failed" refuses it; "undelivered" holds the user's text back. */
export const risk = (action: 'regenerated' | 'superseded' | 'failed' | 'undelivered'): Step => ({
  type: 'risk',
  scope: action === 'undelivered' ? 'user' : 'agent',
  action,
})
/** Closes the socket with a reason, such as "QUOTA_LIMIT" or "TILE_EMPTY:余额不足". */
export const close =
  (reason: string): Step =>
  connection =>
    connection.socket.close(1008, reason)
/** Cuts the connection without a close frame. */
export const drop: Step = connection => connection.socket.terminate()
export const greeting: Step = connection => connection.greet()

type Trigger = 'hello' | 'text' | 'ping'

/**
 * The server side of the conversation socket. A test replaces the default behaviour with its own steps:
 *
 *     service.chat.next('hello', held, greeting)     // greets when the promise `held` resolves
 *     service.chat.next('text')                      // does not answer the next text
 *     service.chat.next('text', start, ...say('呃'), risk('regenerated'), start, ...say('好呀'), stop)
 *     service.chat.next('text', start, 800, ...say('等等'), close('TILE_REQUIRED'))
 *     service.chat.play(drop)                        // now, on the open connection
 *     service.chat.received                          // the JSON messages that arrived
 */
class Chat {
  readonly received: SocketMessage[] = []
  /** Turns left in a trial chat, by user and doll: "1001:3003". */
  readonly trials = new Map<string, number>()
  /** The open conversations by id; deleting one expires it. */
  readonly sessions = new Map<string, ChatSession>()
  /** Transcripts for the next recordings, queued by tests. */
  readonly transcripts: string[] = []
  /** The phrases used so far, to avoid repeating them. */
  readonly said: string[] = []
  private connection?: ChatConnection
  private readonly scripts: { trigger: Trigger; steps: Step[] }[] = []

  next(trigger: Trigger, ...steps: Step[]) {
    this.scripts.push({ trigger, steps })
  }

  play(...steps: Step[]): Promise<void> {
    if (!this.connection) throw new Error('no connection is open')
    return this.connection.play(steps)
  }

  interrupt(agent: Agent) {
    if (this.connection?.agent === agent) this.connection.interrupt()
  }

  /** The steps scripted for this trigger, or else the default ones. */
  stepsFor(trigger: Trigger, defaults: () => Step[]): Step[] {
    const index = this.scripts.findIndex(script => script.trigger === trigger)
    return index < 0 ? defaults() : this.scripts.splice(index, 1)[0].steps
  }

  open({ socket, query, state }: SocketCall) {
    const user = state.userOfToken(query.token)
    const agent = findAgent({ state }, query.agentId)
    const locale = state.locales.get(query.token)
    const refuse = (reason: Line) => socket.close(1008, lineFor({ locale }, reason))
    if (!user) return refuse({ zh: '登录已过期，请重新登录', en: 'Please log in again' })
    if (!agent || (agent.userId !== user.id && !query.trial))
      return refuse({ zh: '这只娃已经不在了', en: 'This doll is no longer there' })
    if (agent.publishStatus === 7)
      return refuse({ zh: '寄养已被收回，不能再和 TA 聊天了', en: 'The foster stay has ended' })
    this.connection = new ChatConnection(this, socket, state, user, agent, query)
  }
}

export const chatOf = slice(() => new Chat())

const trialTurns = 30

const isMessage = (value: unknown): value is SocketMessage => 'type' in Object(value)

/** One open socket between a user and a doll. */
export class ChatConnection {
  private readonly session: ChatSession
  /** Sentences of the reply in progress; stored only when it completes. */
  private reply: string[] = []
  private turn = Promise.resolve()
  private interruptions = 0

  constructor(
    private readonly chat: Chat,
    readonly socket: SocketCall['socket'],
    readonly state: State,
    readonly user: User,
    readonly agent: Agent,
    private readonly query: Record<string, string>,
  ) {
    this.session = currentSession(chatsOf(this).sessions, agent.agentId)
    chat.sessions.set(this.session.sessionId, this.session)
    onMessage(socket, { json: message => this.receive(message), binary() {} })
  }

  /** Changes with the language of the app while the socket is open. */
  get locale() {
    return this.state.locales.get(this.query.token)
  }

  private get isTrial() {
    return this.query.trial === '1'
  }

  private get isSilent() {
    return this.query.replyMode === 'text'
  }

  private receive(message: SocketMessage) {
    this.chat.received.push(message)
    const { type, state, text } = message
    if (type === 'hello') return this.respond('hello', () => [greeting])
    if (type === 'ping') return this.respond('ping', () => [{ type: 'pong' }])
    if (type === 'abort') return this.interrupt()
    if (type !== 'listen' || state !== 'detect') return
    if (typeof text !== 'string') throw new Error('a text message without text')
    // Two texts in a row are answered one after the other.
    return (this.turn = this.turn.then(() => {
      const reason = quotaCloseReason(this, this.agent, this.isTrial)
      if (!reason) this.store(1, text)
      return this.respond('text', () => (reason ? [close(reason)] : this.answer(text)))
    }))
  }

  /** Ends the reply in progress. */
  interrupt() {
    this.interruptions++
    this.turn = Promise.resolve()
    this.send(stop)
  }

  private respond(trigger: Trigger, defaults: () => Step[]) {
    return this.play(this.chat.stepsFor(trigger, defaults))
  }

  private answer(text: string): Step[] {
    const sentences = answer(this.agent, text, this.chat.said, this.locale)
    return [
      600,
      { type: 'llm', text: sentences.join('') },
      start,
      ...sentences.flatMap(sentence => [...say(sentence), 350]),
      stop,
      ...this.countTrial(),
    ]
  }

  /** Reports the turns left in a trial, and closes the socket after the last one. */
  private countTrial(spent = 1): Step[] {
    if (!this.isTrial) return []
    const key = `${this.user.id}:${this.agent.agentId}`
    const remaining = (this.chat.trials.get(key) ?? trialTurns) - spent
    this.chat.trials.set(key, remaining)
    const count = { type: 'trial', limit: trialTurns, remaining }
    return remaining > 0 ? [count] : [count, close('TRIAL_LIMIT')]
  }

  greet() {
    this.send({ type: 'hello', session_id: this.session.sessionId, supported_formats: ['mp3'] })
    return this.play(this.countTrial(0))
  }

  /** Goes on after a disconnect, so that the history has the whole reply. */
  async play(steps: Step[]) {
    const { interruptions } = this
    for (const step of steps) {
      const outcome = await (typeof step === 'number'
        ? new Promise(resolve => setTimeout(resolve, step))
        : typeof step === 'function'
          ? step(this)
          : step)
      if (this.interruptions > interruptions) return
      if (outcome instanceof Uint8Array || isMessage(outcome)) this.send(outcome)
    }
  }

  async voice(text: string) {
    return this.isSilent ? undefined : soundOf(this, this.agent, text)
  }

  private send(step: Uint8Array | SocketMessage) {
    if (step instanceof Uint8Array) return this.socket.send(step)
    const { type, state, text } = step
    if (type === 'risk' || state === 'start') this.reply = []
    if (type === 'tts' && text) this.reply.push(text)
    if (state === 'stop') for (const sentence of this.reply.splice(0)) this.store(2, sentence)
    this.socket.send(JSON.stringify(step))
  }

  private store(chatType: 1 | 2, content: string) {
    spend(this, content, !this.isTrial && !!this.agent.tileConsumeEnabled)
    if (this.isTrial) return
    const hasAudio = chatType === 2 && !this.isSilent
    addRow(chatsOf(this).sessions, this.session, this.agent, { chatType, content, hasAudio })
  }
}
