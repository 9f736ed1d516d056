import { randomUUID } from 'node:crypto'
import { ownAgent, type Agent } from '../agents'
import { isMember } from '../payment/membership'
import { Refusal, type Call, type SocketCall } from '../service'
import { onMessage, type SocketMessage } from '../server/sockets'
import { slice, type State, type User } from '../state'
import { allowanceOf } from './allowance'
import { answer } from './answers'
import { addRow, chatsOf, currentSession } from './history'
import { simulatedTranscript } from './transcripts'
import { sampleRate, speak, voiceOf } from './voice'

const frameMs = 60
const frameBytes = (2 * sampleRate * frameMs) / 1000

interface Ticket {
  state: State
  user: User
  agent: Agent
  locale: string
}

/**
 * The server side of voice calls. A test can script it:
 *
 *     service.calls.connection!.hear('我到家了')     // as if the user had said it
 *     service.calls.connection!.socket.terminate()  // cuts the connection
 *     service.calls.connection!.frames              // microphone frames received
 *     allowanceOf(service).callSeconds = 3          // the day's call time ends soon
 */
class VoiceCalls {
  /** The latest one. */
  connection?: CallConnection
  private readonly tickets = new Map<string, Ticket>()

  /** Issues a ticket that opens one connection. */
  prepare(call: Call) {
    const { query, state, user, locale, context } = call
    const agent = ownAgent(call, query.agentId)
    const callSeconds = isMember(call) ? -1 : allowanceOf(call).callSeconds // -1: unlimited
    if (!callSeconds)
      throw new Refusal(54010, { zh: '今日通话时长已用完', en: "Today's call time is used up" })
    const ticket = randomUUID()
    this.tickets.set(ticket, { state, user, agent, locale })
    return {
      ticket,
      wsUrl: `ws://${context.req.header('host')}/chat/app/chat/call/ws`,
      remainingSeconds: callSeconds,
      format: 'pcm',
      sampleRate,
      frameMs,
    }
  }

  open({ socket, query }: SocketCall) {
    const ticket = this.tickets.get(query.ticket)
    this.tickets.delete(query.ticket)
    if (ticket) this.connection = new CallConnection(socket, ticket)
    else socket.close(1008, '通话凭证已失效')
  }
}

export const voiceCallsOf = slice(() => new VoiceCalls())

class CallConnection {
  frames = 0
  /** Loud frames of the current utterance, and quiet frames since the last loud one. */
  private voice = 0
  private pause = 0
  /** Counts the doll's turns: a newer one ends the one before. */
  private turn = 0
  private readonly said: string[] = []

  constructor(
    readonly socket: SocketCall['socket'],
    private readonly ticket: Ticket,
  ) {
    const clock = setInterval(() => this.count(), 1000)
    socket.on('close', () => {
      clearInterval(clock)
      this.turn++
    })
    onMessage(socket, {
      binary: frame => this.listen(frame),
      json: ({ type }) => {
        if (type === 'hello') this.send({ type, session_id: randomUUID() })
        if (type === 'ping') this.send({ type: 'pong' })
        if (type === 'abort') this.turn++
      },
    })
  }

  private send(message: SocketMessage) {
    this.socket.send(JSON.stringify(message))
  }

  private count() {
    if (isMember(this.ticket)) return
    const allowance = allowanceOf(this.ticket)
    const remaining = (allowance.callSeconds = Math.max(0, allowance.callSeconds - 1))
    if (!remaining) this.socket.close(1008, 'CALL_LIMIT')
    else if (remaining % 10 === 0) this.send({ type: 'call', remaining })
  }

  /** Voice activity detection: loud frames followed by silence are an utterance. */
  private listen(frame: Buffer) {
    const { locale } = this.ticket
    if (!this.frames++ && !this.turn) void this.answer(simulatedTranscript(locale, 0)) // the doll picks up
    if (loudness(frame) > 400) {
      this.voice++
      this.pause = 0
    } else if (this.voice && ++this.pause * frameMs > 700) {
      const length = this.voice * frameMs
      this.voice = 0
      if (length > 200) this.hear(simulatedTranscript(locale, length))
    }
  }

  hear(text: string) {
    this.send({ type: 'stt', text })
    this.store(1, text)
    void this.answer(text)
  }

  private async answer(text: string) {
    const turn = ++this.turn
    this.send({ type: 'tts', state: 'start' })
    for (const sentence of answer(this.ticket.agent, text, this.said)) {
      this.send({ type: 'tts', state: 'sentence_start', text: sentence })
      this.store(2, sentence)
      const sound = toPcm(speak(sentence, voiceOf(this.ticket, this.ticket.agent)))
      const start = Date.now()
      for (let at = 0; at < sound.length; at += frameBytes) {
        // Sent in real time, because frames already sent cannot be interrupted.
        const due = start + (at / frameBytes) * frameMs
        await new Promise(resolve => setTimeout(resolve, due - Date.now()))
        if (turn !== this.turn) return
        this.socket.send(sound.subarray(at, at + frameBytes))
      }
    }
    this.send({ type: 'tts', state: 'stop' })
  }

  private store(chatType: 1 | 2, content: string) {
    const { sessions } = chatsOf(this.ticket)
    const { agent } = this.ticket
    const session = currentSession(sessions, agent.agentId)
    addRow(sessions, session, agent, { chatType, content, hasAudio: chatType === 2 })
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
