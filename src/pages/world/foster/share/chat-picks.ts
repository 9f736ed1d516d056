import { api } from '@/api'
import type { ChatHistoryRecord } from '@/api/modules/agent'
import { readableHistoryText } from '@/features/conversation/history-text'
import type { FosterMessage } from '@/features/foster/foster'
import { t } from '@/texts'
import { parseTime } from '@/utils/format/time'

export const maxChat = 20

export interface FosterChatPick extends FosterMessage {
  id: string
  time?: number
}

/** Some versions of the service name a record's fields differently. */
type PickRecord = ChatHistoryRecord & { role?: string; text?: string; createTime?: string; time?: string }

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

const rowsOf = <Row>(data: Row[] | { list?: Row[]; records?: Row[] } | null): Row[] =>
  Array.isArray(data) ? data : (data?.list ?? data?.records ?? [])

/** The messages of the doll's latest session. */
export async function loadChatMsgs(agentId: string): Promise<FosterChatPick[]> {
  const session = rowsOf((await api.agent.getAgentSessions(agentId, { page: 1, limit: 1 })).data).at(0)
  const sessionId = session?.sessionId || session?.id
  if (!sessionId) return []
  return normalizeChatMsgs(rowsOf((await api.agent.getAgentChatHistory(agentId, sessionId)).data))
}

export function dayLabel(time: number | undefined, now = Date.now()): string {
  if (!time) return t('foster.earlier')
  const midnight = (time: number) => new Date(time).setHours(0, 0, 0, 0)
  const days = Math.round((midnight(now) - midnight(time)) / 86_400_000)
  if (days <= 1) return t(days === 1 ? 'foster.yesterday' : 'foster.today')
  return `${new Date(time).getMonth() + 1}/${new Date(time).getDate()}`
}

/** The messages that contain `search`, by day label. */
export function groupByDay(picks: FosterChatPick[], search: string): Map<string, FosterChatPick[]> {
  const groups = new Map<string, FosterChatPick[]>()
  for (const pick of picks.filter(({ text }) => text.includes(search.trim()))) {
    const label = dayLabel(pick.time)
    if (!groups.get(label)?.push(pick)) groups.set(label, [pick])
  }
  return groups
}
