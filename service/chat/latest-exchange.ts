import { ownAgent, type Agent } from '../agents'
import { Refusal, type Call, type CallTo } from '../service'
import { slice } from '../state'
import { answer, languageOf } from './answers'
import { chatOf } from './chat'
import { chatsOf, noteLastRow, sessionsWith } from './history'
import replies from './replies.json'
import type { ChatRow, ChatSession } from './rows'
import { openConversation, storeSpeech } from './uploads'

interface Exchange {
  session: ChatSession
  question: ChatRow
  replies: ChatRow[]
}

/** What the user said last, and what the doll has said since. */
function latestExchange(call: Call, agent: Agent): Exchange | undefined {
  const isQuestion = ({ chatType }: ChatRow) => chatType === 1
  const session = sessionsWith(call, agent).find(session => session.rows.some(isQuestion))
  if (!session) return undefined
  const at = session.rows.findLastIndex(isQuestion)
  return { session, question: session.rows[at], replies: session.rows.slice(at + 1) }
}

const textOf = (rows: ChatRow[]) => rows.map(({ content }) => content).join('')

/** Replaces the reply to the latest question ("refresh"), or the whole exchange by one with another text ("edit"). */
export async function regenerate(call: CallTo<'POST /app/chat/regenerate'>) {
  const { body } = call
  const { agent, session, store } = openConversation(call)
  chatOf(call).interrupt(agent)
  const last = body.trial ? undefined : latestExchange(call, agent)
  const isSame = last?.question.content === body.text
  const reply = answer(agent, body.text, chatOf(call).said, call.locale).join('')
  const sound = await storeSpeech(call, agent, reply)
  if (last && isSame && body.mode === 'refresh') {
    const { question, replies } = last
    last.session.rows.splice(last.session.rows.indexOf(question) + 1)
    store({ chatType: 2, content: reply, hasAudio: true }, last.session)
    question.versions = [...(question.versions ?? [textOf(replies)]), reply].filter(Boolean)
  } else {
    // A question that never arrived is a new one.
    if (last && body.mode === 'edit') last.session.rows.splice(last.session.rows.indexOf(last.question))
    store({ chatType: 1, content: body.text })
    store({ chatType: 2, content: reply, hasAudio: true })
  }
  return { sessionId: session.sessionId, replyText: reply, ...sound }
}

export function listVersions(call: CallTo<'POST /app/chat/regenerate/history'>) {
  const last = latestExchange(call, ownAgent(call, call.body.agentId))
  const versions = last?.question.versions ?? []
  return { versions: versions.map(text => ({ text, current: text === textOf(last!.replies) })) }
}

export function selectVersion(call: CallTo<'POST /app/chat/regenerate/select'>) {
  const { text } = call.body
  const last = latestExchange(call, ownAgent(call, call.body.agentId))
  if (!last?.replies.length || !last.question.versions?.includes(text))
    throw new Refusal(404, { zh: '这个版本已经不在了', en: 'This version is no longer there' })
  const { rows } = last.session
  last.replies[0].content = text
  rows.splice(rows.indexOf(last.replies[0]) + 1)
  return { replyText: text }
}

export function deleteRows(call: CallTo<'POST /app/chat/history/delete'>) {
  const { ids } = call.body
  const agent = ownAgent(call, call.body.agentId)
  const sessions = sessionsWith(call, agent)
  let deleted = 0
  for (const session of sessions) {
    const rest = session.rows.filter(({ id }) => !ids.includes(id))
    deleted += session.rows.length - rest.length
    session.rows = rest
  }
  noteLastRow(agent, sessions.find(({ rows }) => rows.length)?.rows.at(-1))
  return { deleted }
}

const rotationOf = slice(() => ({ next: 0 }))

/** Suggests replies to the doll's last message, different ones each time. */
export function suggestReplies(call: CallTo<'POST /app/chat/suggestions'>) {
  const { body } = call
  const stored = chatsOf(call).sessions.find(({ agentId }) => agentId === body.agentId)?.rows
  const lastText = (body.trial ? chatOf(call).said.at(-1) : stored?.at(-1)?.content) ?? ''
  const { asked, told } = replies[languageOf(lastText, call.locale)]
  const phrases = /[?？]\s*$/.test(lastText) ? asked : told
  return {
    suggestions: Array.from({ length: body.count }, () => phrases[rotationOf(call).next++ % phrases.length]),
  }
}
