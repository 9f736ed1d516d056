import { randomUUID } from 'node:crypto'
import type { Agent } from '../agents'

/** One thing that was said; a doll's reply may lie in several rows. */
export interface ChatRow {
  id: number
  /** 1 = by the user. */
  chatType: 1 | 2
  content: string
  /** 3 = a picture. */
  chatDataType: 1 | 3
  /** Object path. */
  image?: string
  /** Present where it can be heard. */
  audioId?: string
  createdAt: number
}

export interface ChatSession {
  sessionId: string
  agentId: string
  createdAt: number
  rows: ChatRow[]
}

const pause = 30 * 60_000
let lastId = 0
export const nextRowId = () => ++lastId

/** The conversation that still goes on, or a new one after half an hour of silence. */
export function currentSession(sessions: ChatSession[], agentId: string): ChatSession {
  const latest = sessions.find(session => session.agentId === agentId)
  if (latest && Date.now() - (latest.rows.at(-1)?.createdAt ?? 0) < pause) return latest
  return { sessionId: randomUUID(), agentId, createdAt: Date.now(), rows: [] }
}

/** Keeps what was said; a conversation stands in the list from its first word on, the newest first. */
export function remember(
  sessions: ChatSession[],
  session: ChatSession,
  agent: Agent,
  { chatType, content, heard }: { chatType: 1 | 2; content: string; heard?: boolean },
) {
  if (!sessions.includes(session)) sessions.unshift(session)
  const id = nextRowId()
  const createdAt = Date.now()
  session.rows.push({
    id,
    chatType,
    content,
    chatDataType: 1,
    createdAt,
    ...(heard && { audioId: `a${id}` }),
  })
  Object.assign(agent, {
    lastChatContent: content,
    lastChatType: chatType,
    lastChatDataType: 1,
    lastChatAt: createdAt,
  })
}
