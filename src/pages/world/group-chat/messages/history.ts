import { until } from '@vueuse/core'
import { api } from '@/api'
import type { GroupHistoryItem, GroupTurnResult } from '@/api/modules/groupChat'
import { findRow, mergeRows, pairRows, rowsAbove } from '@/features/conversation/stored-rows'
import type { GroupMember } from '@/features/group-chat/session'
import { useLoader } from '@/utils/async/loader'
import { fromHistory, type GroupChatMessage, type MessageList } from './message'

export const fetchLatest = (sessionId: string) => api.groupChat.getMessages(sessionId, { page: 1, limit: 30 })

export type GroupHistory = ReturnType<typeof createHistory>

let sequence = 0

/** Loads the latest messages and puts them before whatever was said meanwhile. A list with messages has them already. */
export function createHistory(sessionId: string, list: MessageList, members: GroupMember[]) {
  const toRows = (items: GroupHistoryItem[]) =>
    items.map(item => ({ id: `h${++sequence}`, ...fromHistory(item, members) }))

  function show(items: GroupHistoryItem[]) {
    const older = rowsAbove(list.all, toRows(items))
    if (older.length) list.prepend(older)
    else if (members.length) list.prepend([{ id: 'kickoff', role: 'system', type: 'kickoff', text: '' }])
    if (older.length < items.length) void catchUp()
  }

  async function fetchHistory() {
    const items = await fetchLatest(sessionId)
    // They may already hold a turn that is being sent, whose ids are known only from its response.
    await until(() => list.all.some(({ pending }) => pending)).toBe(false)
    return items
  }

  /** Shows what was said on another device meanwhile, unless an answer is due. */
  async function update() {
    const isDue = () => !loader.data || list.all.some(({ pending }) => pending)
    if (isDue()) return
    const items = await fetchLatest(sessionId)
    if (isDue()) return
    const rows = toRows(items)
    pairRows(list.all, rows)
    list.update(mergeRows(list.all, rows))
    void list.follow()
  }
  const catchUp = () => update().catch(() => {}) // the next time it may succeed

  /**
   * Looks for a message of the user whose response was lost, and its replies. Rejects if that cannot be told, and while
   * the dolls have not answered.
   */
  async function findTurn(message: GroupChatMessage): Promise<GroupTurnResult | undefined> {
    if (!loader.data) throw new Error('The earlier history is unknown')
    const items = await fetchLatest(sessionId)
    const rows = toRows(items)
    const row = findRow(message, list.messages, rows)
    if (!row) return undefined
    const userMessage = items[rows.indexOf(row)]
    const { turnId, content: sttText } = userMessage
    const replies = items.filter(item => item.turnId === turnId && item !== userMessage)
    if (!replies.length) throw new Error('The dolls have not answered yet')
    return { turnId, userMessage, replies, sttText }
  }

  const loader = useLoader(fetchHistory, { onData: show })
  if (list.all.length) loader.data = []
  else void loader.load()
  return Object.assign(loader, { findTurn, update, catchUp })
}
