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

export const normalizeChatMsgs = (records: ChatHistoryRecord[]): FosterChatPick[] =>
  records
    .map(({ id, chatType, content, createdAt }, index): FosterChatPick => ({
      id: String(id ?? `m${index}`),
      role: Number(chatType) === 1 ? 'me' : 'assistant',
      text: readableHistoryText(content),
      time: parseTime(createdAt),
    }))
    .filter(({ text }) => text)

const rowsOf = <Row>(data: Row[] | { list?: Row[] } | null): Row[] =>
  Array.isArray(data) ? data : (data?.list ?? [])

/** The messages of the doll's latest session. */
export async function loadChatMsgs(agentId: string): Promise<FosterChatPick[]> {
  const sessions = await api.agent.getAgentSessions(agentId, { page: 1, limit: 1 })
  const sessionId = rowsOf(sessions.data).at(0)?.sessionId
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
