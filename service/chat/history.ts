import { randomUUID } from 'node:crypto'
import { agentsOf, type Agent } from '../agents'
import { userSlice, type UserScope } from '../state'
import { nextRowId, type ChatRow, type ChatSession } from './rows'
import { sampleChats } from './sample-chats'

/** The user's conversations with all dolls, the newest first. */
export const chatsOf = userSlice((user, state) => ({ sessions: sampleChats(agentsOf({ state, user })) }))

export const sessionsWith = (scope: UserScope, { agentId }: Agent) =>
  chatsOf(scope).sessions.filter(session => session.agentId === agentId)

export function newSession(agentId: string): ChatSession {
  return { sessionId: randomUUID(), agentId, createdAt: Date.now(), rows: [] }
}

const pause = 30 * 60_000

/** The ongoing conversation, or a new one after half an hour without a message. */
export function currentSession(sessions: ChatSession[], agentId: string): ChatSession {
  const latest = sessions.find(session => session.agentId === agentId)
  if (latest && Date.now() - (latest.rows.at(-1)?.createdAt ?? 0) < pause) return latest
  return newSession(agentId)
}

/** Stores a message. A conversation enters the list with its first message. */
export function addRow(
  sessions: ChatSession[],
  session: ChatSession,
  agent: Agent,
  {
    hasAudio,
    ...row
  }: Pick<ChatRow, 'chatType' | 'content' | 'image' | 'recording'> & {
    hasAudio?: boolean
  },
) {
  if (!sessions.includes(session)) sessions.unshift(session)
  const id = nextRowId()
  const createdAt = Date.now()
  const chatDataType = row.image ? 3 : 1
  session.rows.push({ ...row, id, chatDataType, createdAt, ...(hasAudio && { audioId: `a${id}` }) })
  noteLastRow(agent, session.rows.at(-1))
}

/** A gift shows its summary without the encoded payload. */
export const readableContent = ({ content }: ChatRow) =>
  content.replace(/ · __PLUS_CARD_V1__:[^\]]*\].*/s, ']')

export function clearHistory(scope: UserScope, agent: Agent) {
  const chats = chatsOf(scope)
  for (const session of sessionsWith(scope, agent)) session.rows = [] // an open one enters the list again
  chats.sessions = chats.sessions.filter(({ agentId }) => agentId !== agent.agentId)
  noteLastRow(agent)
}

/** Updates the last-message preview in the doll's record. */
export function noteLastRow(agent: Agent, row?: ChatRow) {
  Object.assign(agent, {
    lastChatContent: row ? readableContent(row) : null,
    lastChatType: row?.chatType ?? null,
    lastChatDataType: row?.chatDataType ?? null,
    lastChatAt: row?.createdAt ?? null,
  })
}
