import { randomUUID } from 'node:crypto'
import { ownAgent, type Agent } from '../agents'
import { Refusal, type Call, type SocketCall } from '../service'
import type { State, User } from '../state'
import { allowanceOf } from './allowance'
import { answer } from './answers'
import { wordsHeard } from './heard'
import { currentSession, remember } from './history'
import { sampleRate, speak, voiceOf } from './voice'

const frameMs = 60
const frameBytes = (2 * sampleRate * frameMs) / 1000

interface Ticket {
  user: User
  agent: Agent
  locale: string
}

/**
 * The dolls' end of a voice call. A test may take part in it:
 *
 *     service.calls.line!.hear('我到家了')     // as if the user had said it
 *     service.calls.line!.socket.terminate()  // the line breaks without a word
 *     service.calls.line!.frames              // how much of the microphone has arrived
 *     allowanceOf(user).callSeconds = 3       // the day's call time ends soon
 */
export class Calls {
  /** The latest one. */
  line?: CallLine
  private readonly tickets = new Map<string, Ticket>()

  /** A ticket opens one line, once. */
  prepare(call: Call) {
    const { query, user, locale, context } = call
    const agent = ownAgent(call, query.agentId)
    const { callSeconds } = allowanceOf(user)
    if (!callSeconds) throw new Refusal(54010, '今日通话时长已用完')
    const ticket = randomUUID()
    this.tickets.set(ticket, { user, agent, locale })
    return {
      ticket,
      wsUrl: `ws://${context.req.header('host')}/chat/app/chat/call/ws`,
      remainingSeconds: callSeconds,
      ...{ format: 'pcm', sampleRate, frameMs },
    }
  }

  open({ socket, query, state }: SocketCall) {
    const ticket = this.tickets.get(query.ticket)
    this.tickets.delete(query.ticket)
    if (ticket) this.line = new CallLine(socket, state, ticket)
    else socket.close(1008, '通话凭证已失效')
  }
}

class CallLine {
  frames = 0
  /** Loud frames of what is being said, and quiet ones since. */
  private voice = 0
  private pause = 0
  /** Counts the doll's turns: a newer one ends the one before. */
  private turn = 0
  private readonly said: string[] = []

  constructor(
    readonly socket: SocketCall['socket'],
    private readonly state: State,
    private readonly ticket: Ticket,
  ) {
    const clock = setInterval(() => this.count(), 1000)
    socket.on('close', () => {
      clearInterval(clock)
      this.turn++
    })
    socket.on('message', (data: Buffer, isBinary) => {
      if (isBinary) return this.listen(data)
      const { type } = JSON.parse(data.toString())
      if (type === 'hello') this.send({ type, session_id: randomUUID() })
      if (type === 'ping') this.send({ type: 'pong' })
      if (type === 'abort') this.turn++
    })
  }

  private send(message: { type: string; [field: string]: unknown }) {
    this.socket.send(JSON.stringify(message))
  }

  private count() {
    const allowance = allowanceOf(this.ticket.user)
    const remaining = (allowance.callSeconds = Math.max(0, allowance.callSeconds - 1))
    if (!remaining) this.socket.close(1008, 'CALL_LIMIT')
    else if (remaining % 10 === 0) this.send({ type: 'call', remaining })
  }

  /** Who is loud for a while and then silent has said something. */
  private listen(frame: Buffer) {
    const { locale } = this.ticket
    if (!this.frames++ && !this.turn) void this.answer(wordsHeard(locale, 0)) // the doll picks up
    if (loudness(frame) > 400) {
      this.voice++
      this.pause = 0
    } else if (this.voice && ++this.pause * frameMs > 700) {
      const length = this.voice * frameMs
      this.voice = 0
      if (length > 200) this.hear(wordsHeard(locale, length))
    }
  }

  hear(text: string) {
    this.send({ type: 'stt', text })
    this.keep(1, text)
    void this.answer(text)
  }

  private async answer(text: string) {
    const turn = ++this.turn
    this.send({ type: 'tts', state: 'start' })
    for (const sentence of answer(this.ticket.agent, text, this.said)) {
      this.send({ type: 'tts', state: 'sentence_start', text: sentence })
      this.keep(2, sentence)
      const sound = toPcm(speak(sentence, voiceOf(this.ticket.agent)))
      const start = Date.now()
      for (let at = 0; at < sound.length; at += frameBytes) {
        // As fast as it is spoken: what has gone out cannot be interrupted any more.
        const due = start + (at / frameBytes) * frameMs
        await new Promise(resolve => setTimeout(resolve, due - Date.now()))
        if (turn !== this.turn) return
        this.socket.send(sound.subarray(at, at + frameBytes))
      }
    }
    this.send({ type: 'tts', state: 'stop' })
  }

  private keep(chatType: 1 | 2, content: string) {
    const { chats } = this.state
    const { agent } = this.ticket
    const session = currentSession(chats, agent.agentId)
    remember(chats, session, agent, { chatType, content, heard: chatType === 2 })
  }
}

const toPcm = (samples: Float32Array) =>
  Buffer.from(Int16Array.from(samples, sample => sample * 32767).buffer)

/** Root mean square of 16-bit samples. */
function loudness(frame: Buffer): number {
  let sum = 0
  for (let at = 0; at + 1 < frame.length; at += 2) sum += frame.readInt16LE(at) ** 2
  return Math.sqrt((2 * sum) / (frame.length || 1))
}
