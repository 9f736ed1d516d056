/*
 * Turns the chat history of a doll into messages that can be picked for sharing. `loadChatMsgs`
 * finds the session and passes its records through `normalizeChatMsgs`; `groupByDay` then filters
 * the result by a search text and sorts it under the headings from `dayLabel`.
 */
import { api } from '@/api'
import type { ChatHistoryRecord } from '@/api/modules/agent'
import { readableHistoryText } from '@/features/conversation/history-text'
import type { FosterMessage } from '@/features/foster/foster'
import { t } from '@/texts'
import { groupBy } from '@/utils/format/lists'
import { daysBetween, parseTime } from '@/utils/format/time'

export const maxChat = 20

export interface FosterChatPick extends FosterMessage {
  id: string
  time?: number
}

/** Some versions of the service name a record's fields differently. */
type PickRecord = ChatHistoryRecord & { role?: string; text?: string; createTime?: string; time?: string }

/**
 * A `chatType` of 1, as number or string, or one of the listed roles marks the user's message;
 * anything else counts as the doll's. Ids are given before empty texts are dropped, so a third
 * record without an id is `m2` even if the second disappears.
 */
export const normalizeChatMsgs = (records: PickRecord[]): FosterChatPick[] =>
  records
    .map((record, index): FosterChatPick => ({
      id: String(record.id ?? `m${index}`),
      role:
        Number(record.chatType) === 1 || ['me', 'user', 'self'].includes(record.role ?? '')
          ? 'me'
          : 'assistant',
      text: readableHistoryText(record.content || record.text),
      time: parseTime(record.createdAt ?? record.createTime ?? record.time),
    }))
    .filter(({ text }) => text)

/** The messages of the doll's latest session. */
export async function loadChatMsgs(agentId: string): Promise<FosterChatPick[]> {
  const session = (await api.agent.getAgentSessions(agentId, { page: 1, limit: 1 })).at(0)
  const sessionId = session?.sessionId || session?.id
  // A doll without a session gives an empty list, and no history is requested.
  if (!sessionId) return []
  return normalizeChatMsgs(await api.agent.getAgentChatHistory(agentId, sessionId))
}

/**
 * A missing time and 0 both count as earlier. A time after `now` falls under today.
 */
export function dayLabel(time: number | undefined, now = Date.now()): string {
  if (!time) return t('foster.earlier')
  const days = daysBetween(time, now)
  if (days <= 1) return t(days === 1 ? 'foster.yesterday' : 'foster.today')
  return `${new Date(time).getMonth() + 1}/${new Date(time).getDate()}`
}

/** The messages that contain `search`, by day label. */
export const groupByDay = (picks: FosterChatPick[], search: string) =>
  groupBy(
    picks.filter(({ text }) => text.includes(search.trim())),
    ({ time }) => dayLabel(time),
  )
