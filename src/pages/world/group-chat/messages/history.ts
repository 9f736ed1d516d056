import { until } from '@vueuse/core'
import { api } from '@/api'
import type { GroupHistoryItem, GroupTurnResult } from '@/api/modules/groupChat'
import type { GroupMember } from '@/features/group-chat/session'
import { useLoader } from '@/utils/async/loader'
import { fromHistory, type GroupChatMessage, type MessageList } from './message'

export const fetchLatest = (sessionId: string) => api.groupChat.getMessages(sessionId, { page: 1, limit: 30 })

/**
 * Looks for a message of the user whose response was lost, and its replies. Rejects while the dolls have not answered.
 */
export async function findTurn(
  sessionId: string,
  list: MessageList,
  { text }: GroupChatMessage,
): Promise<GroupTurnResult | undefined> {
  const items = await fetchLatest(sessionId)
  const isKnown = ({ id }: GroupHistoryItem) => list.all.some(({ serverId }) => serverId === id)
  const userMessage = items.findLast(
    item => item.senderType === 1 && !isKnown(item) && (!text || item.content === text),
  )
  if (!userMessage) return undefined
  const { turnId, content: sttText } = userMessage
  const replies = items.filter(item => item.turnId === turnId && item !== userMessage)
  if (!replies.length) throw new Error('The dolls have not answered yet')
  return { turnId, userMessage, replies, sttText }
}

/** Loads the latest messages and puts them before whatever was said meanwhile. */
export function loadHistory(sessionId: string, list: MessageList, members: GroupMember[]) {
  function show(items: GroupHistoryItem[]) {
    const older = items.filter(({ id }) => !id || !list.all.some(({ serverId }) => serverId === id))
    if (older.length)
      list.prepend(older.map((item, index) => ({ id: `h${index}`, ...fromHistory(item, members) })))
    else if (members.length) list.prepend([{ id: 'kickoff', role: 'system', type: 'kickoff', text: '' }])
  }

  async function fetchHistory() {
    const items = await fetchLatest(sessionId)
    // They may already hold a turn that is being sent, whose ids are known only from its response.
    await until(() => list.all.some(({ pending }) => pending)).toBe(false)
    return items
  }

  const history = useLoader(fetchHistory, { onData: show })
  void history.load()
  return history
}
