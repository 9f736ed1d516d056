import { ownAgent } from '../agents'
import { Refusal, type Call } from '../service'
import type { State } from '../state'
import { answer, languageOf } from './answers'
import { noteLastRow, type ChatRow, type ChatSession } from './history'
import replies from './replies.json'
import { keepSound, openTalk } from './uploads'

/** Every answer that was given to a question, the newest last. */
const answers = new WeakMap<ChatRow, string[]>()

interface Turn {
  session: ChatSession
  question: ChatRow
  replies: ChatRow[]
}

/** What the user said last, and what the doll has said since. */
function lastTurn(state: State, agentId: string): Turn | undefined {
  const isQuestion = ({ chatType }: ChatRow) => chatType === 1
  const session = state.chats.find(session => session.agentId === agentId && session.rows.some(isQuestion))
  if (!session) return undefined
  const at = session.rows.findLastIndex(isQuestion)
  return { session, question: session.rows[at], replies: session.rows.slice(at + 1) }
}

const textOf = (rows: ChatRow[]) => rows.map(({ content }) => content).join('')

/** Answers once more: the same words ("refresh") or others ("edit") take the place of what was said last. */
export async function regenerate(call: Call) {
  const { service, state, body } = call
  const { agent, session, keep } = openTalk(call)
  service.chat.interrupt(agent)
  const last = body.trial ? undefined : lastTurn(state, agent.agentId)
  const isSame = last?.question.content === body.text
  // A question that never arrived is a new one.
  if (last && (isSame || body.mode === 'edit'))
    last.session.rows.splice(last.session.rows.indexOf(last.question))
  const reply = answer(agent, body.text, service.chat.said).join('')
  const sound = await keepSound(call, agent, reply)
  keep({ chatType: 1, content: body.text })
  const question = session.rows.at(-1)
  keep({ chatType: 2, content: reply, heard: true })
  const earlier = isSame ? (answers.get(last!.question) ?? [textOf(last!.replies)]) : []
  if (question) answers.set(question, [...earlier, reply].filter(Boolean))
  return { sessionId: session.sessionId, replyText: reply, ...sound }
}

export function listVersions(call: Call) {
  const last = lastTurn(call.state, ownAgent(call, call.body.agentId).agentId)
  const versions = (last && answers.get(last.question)) ?? []
  return { versions: versions.map(text => ({ text, current: text === textOf(last!.replies) })) }
}

export function selectVersion(call: Call) {
  const { text } = call.body
  const last = lastTurn(call.state, ownAgent(call, call.body.agentId).agentId)
  if (!last?.replies.length || !answers.get(last.question)?.includes(text))
    throw new Refusal(404, '这个版本已经不在了')
  const { rows } = last.session
  last.replies[0].content = text
  rows.splice(rows.indexOf(last.replies[0]) + 1)
  return { replyText: text }
}

export function deleteRows(call: Call) {
  const { ids } = call.body
  const agent = ownAgent(call, call.body.agentId)
  const sessions = call.state.chats.filter(({ agentId }) => agentId === agent.agentId)
  let deleted = 0
  for (const session of sessions) {
    const rest = session.rows.filter(({ id }) => !ids.includes(id))
    deleted += session.rows.length - rest.length
    session.rows = rest
  }
  noteLastRow(agent, sessions.find(({ rows }) => rows.length)?.rows.at(-1))
  return { deleted }
}

let offered = 0

/** A few things that could be said to the doll's last words, others every time. */
export function suggestReplies({ service, state, body }: Call) {
  const kept = !body.trial && state.chats.find(({ agentId }) => agentId === body.agentId)?.rows.at(-1)
  const heard = (kept && kept.content) || (service.chat.said.at(-1) ?? '')
  const lines = replies[languageOf(heard)][/[?？]\s*$/.test(heard) ? 'asked' : 'told']
  return { suggestions: Array.from({ length: body.count }, () => lines[offered++ % lines.length]) }
}
