import type { Agent } from '../agents'
import type { SocketCall } from '../service'
import type { State, User } from '../state'
import { refusal, spend } from './allowance'
import { answer } from './answers'
import { currentSession, remember, type ChatSession } from './history'
import { soundOf } from './voice'

/**
 * A number waits so many ms, a promise until it is fulfilled; messages and bytes go out; a function gets the line,
 * and what it gives back goes out.
 */
export type Step =
  | number
  | PromiseLike<unknown>
  | { type: string; [field: string]: unknown }
  | Uint8Array
  | ((line: Line) => unknown)

export const start = { type: 'tts', state: 'start' }
export const stop = { type: 'tts', state: 'stop' }
/** One sentence of a reply, as text and as sound. */
export const say = (text: string): Step[] => [
  { type: 'tts', state: 'sentence_start', text },
  line => line.voice(text),
  { type: 'tts', state: 'sentence_end' },
]
/** "regenerated" and "superseded" withdraw the reply, "failed" refuses it; "undelivered" holds the user's text back. */
export const risk = (action: 'regenerated' | 'superseded' | 'failed' | 'undelivered'): Step => ({
  type: 'risk',
  scope: action === 'undelivered' ? 'user' : 'agent',
  action,
})
/** The service ends the line with a reason, such as "QUOTA_LIMIT" or "TILE_EMPTY:余额不足". */
export const close =
  (reason: string): Step =>
  line =>
    line.socket.close(1008, reason)
/** The line breaks without a word. */
export const drop: Step = line => line.socket.terminate()
export const greeting: Step = line => line.greet()

type Occasion = 'hello' | 'text' | 'ping'

/**
 * The dolls' end of the conversation socket. A test puts steps in the place of what the service does by itself:
 *
 *     service.chat.next('hello', held, greeting)     // greets when the promise `held` is fulfilled
 *     service.chat.next('text')                      // says nothing to the next text
 *     service.chat.next('text', start, ...say('呃'), risk('regenerated'), start, ...say('好呀'), stop)
 *     service.chat.next('text', start, 800, ...say('等等'), close('TILE_REQUIRED'))
 *     service.chat.play(drop)                        // on the open line, now
 *     service.chat.received                          // what arrived: messages as records, sound as bytes
 */
export class Chat {
  readonly received: any[] = []
  /** Turns left in a trial chat, by user and doll: "1001:3003". */
  readonly trials = new Map<string, number>()
  /** Every conversation that was opened, by its id; one that is not there any more is over. */
  readonly sessions = new Map<string, ChatSession>()
  /** What the next recordings say; a test may write it. */
  readonly transcripts: string[] = []
  /** The dolls' lines, so that none is heard twice in a row. */
  readonly said: string[] = []
  private line?: Line
  private readonly scripts: { occasion: Occasion; steps: Step[] }[] = []

  next(occasion: Occasion, ...steps: Step[]) {
    this.scripts.push({ occasion, steps })
  }

  play(...steps: Step[]): Promise<void> {
    if (!this.line) throw new Error('no line is open')
    return this.line.play(steps)
  }

  interrupt(agent: Agent) {
    if (this.line?.agent === agent) this.line.interrupt()
  }

  /** What was scripted for this occasion, else the steps that the service takes by itself. */
  stepsFor(occasion: Occasion, own: () => Step[]): Step[] {
    const index = this.scripts.findIndex(script => script.occasion === occasion)
    return index < 0 ? own() : this.scripts.splice(index, 1)[0].steps
  }

  open({ socket, query, state }: SocketCall) {
    const user = state.userOfToken(query.token)
    const agent = state.agents.find(({ agentId }) => agentId === query.agentId)
    if (!user) return socket.close(1008, '登录已过期，请重新登录')
    if (!agent || (agent.userId !== user.id && !query.trial)) return socket.close(1008, '这只娃已经不在了')
    this.line = new Line(this, socket, state, user, agent, query)
  }
}

const trialTurns = 30

/** One open socket between a user and a doll. */
export class Line {
  private readonly session: ChatSession
  /** Sentences of the reply that is being said: they are kept once it was said to its end. */
  private reply: string[] = []
  private turn = Promise.resolve()
  private interruptions = 0

  constructor(
    private readonly chat: Chat,
    readonly socket: SocketCall['socket'],
    private readonly state: State,
    readonly user: User,
    readonly agent: Agent,
    private readonly query: Record<string, string>,
  ) {
    this.session = currentSession(state.chats, agent.agentId)
    chat.sessions.set(this.session.sessionId, this.session)
    socket.on('message', (data, isBinary) => {
      const frame = isBinary ? new Uint8Array(data as Buffer) : JSON.parse(data.toString())
      chat.received.push(frame)
      if (!isBinary) this.hear(frame)
    })
  }

  private get isTrial() {
    return this.query.trial === '1'
  }

  private get isSilent() {
    return this.query.replyMode === 'text'
  }

  private hear({ type, state, text }: any) {
    if (type === 'hello') this.do('hello', () => [greeting])
    if (type === 'ping') this.do('ping', () => [{ type: 'pong' }])
    if (type === 'abort') this.interrupt()
    // Two texts in a row are answered one after the other.
    if (type === 'listen' && state === 'detect')
      this.turn = this.turn.then(() => {
        const reason = refusal(this.user, this.agent, this.isTrial)
        if (!reason) this.keep(1, text)
        return this.do('text', () => (reason ? [close(reason)] : this.answer(text)))
      })
  }

  /** What the doll is saying ends here. */
  interrupt() {
    this.interruptions++
    this.turn = Promise.resolve()
    this.send(stop)
  }

  private do(occasion: Occasion, own: () => Step[]) {
    return this.play(this.chat.stepsFor(occasion, own))
  }

  private answer(text: string): Step[] {
    const sentences = answer(this.agent, text, this.chat.said)
    return [
      ...[600, { type: 'llm', text: sentences.join('') }, start],
      ...sentences.flatMap(sentence => [...say(sentence), 350]),
      ...[stop, ...this.countTrial()],
    ]
  }

  /** Turns left in the trial, told after the greeting and after every reply; the last one ends it. */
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

  async play(steps: Step[]) {
    const { interruptions } = this
    for (const step of steps) {
      const outcome: any = await (typeof step === 'number'
        ? new Promise(resolve => setTimeout(resolve, step))
        : typeof step === 'function'
          ? step(this)
          : step)
      if (this.socket.readyState !== this.socket.OPEN || this.interruptions > interruptions) return
      if (outcome instanceof Uint8Array || outcome?.type) this.send(outcome)
    }
  }

  async voice(text: string) {
    return this.isSilent ? undefined : soundOf(this.agent, text)
  }

  private send(step: Uint8Array | { type: string; [field: string]: unknown }) {
    if (step instanceof Uint8Array) return this.socket.send(step)
    const { type, state, text } = step as Record<string, string>
    if (type === 'risk' || state === 'start') this.reply = []
    if (type === 'tts' && text) this.reply.push(text)
    if (state === 'stop') for (const sentence of this.reply.splice(0)) this.keep(2, sentence)
    this.socket.send(JSON.stringify(step))
  }

  private keep(chatType: 1 | 2, content: string) {
    spend(this.user, content)
    if (this.isTrial) return
    const heard = chatType === 2 && !this.isSilent
    remember(this.state.chats, this.session, this.agent, { chatType, content, heard })
  }
}
