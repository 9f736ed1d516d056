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
  /** Object path of the user's own voice; without one the words are spoken anew. */
  recording?: string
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
  {
    heard,
    ...row
  }: Pick<ChatRow, 'chatType' | 'content' | 'image' | 'recording'> & {
    /** It can be heard again. */ heard?: boolean
  },
) {
  if (!sessions.includes(session)) sessions.unshift(session)
  const id = nextRowId()
  const createdAt = Date.now()
  const chatDataType = row.image ? 3 : 1
  session.rows.push({ ...row, id, chatDataType, createdAt, ...(heard && { audioId: `a${id}` }) })
  noteLastRow(agent, session.rows.at(-1))
}

/** What the lists of dolls show of a conversation. */
export function noteLastRow(agent: Agent, row?: ChatRow) {
  Object.assign(agent, {
    // Of a gift, its summary without the record behind it.
    lastChatContent: row?.content.replace(/ · __PLUS_CARD_V1__:[^\]]*\].*/s, ']') ?? null,
    lastChatType: row?.chatType ?? null,
    lastChatDataType: row?.chatDataType ?? null,
    lastChatAt: row?.createdAt ?? null,
  })
}
