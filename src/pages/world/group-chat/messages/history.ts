import { until } from '@vueuse/core'
import { api } from '@/api'
import type { GroupHistoryItem } from '@/api/modules/groupChat'
import type { GroupMember } from '@/features/group-chat/session'
import { useLoader } from '@/utils/async/loader'
import { fromHistory, type MessageList } from './message'

/** Loads the latest messages and puts them before whatever was said meanwhile. */
export function loadHistory(sessionId: string, list: MessageList, members: GroupMember[]) {
  function show(items: GroupHistoryItem[]) {
    const older = items.filter(({ id }) => !id || !list.all.some(({ serverId }) => serverId === id))
    if (older.length)
      list.prepend(older.map((item, index) => ({ id: `h${index}`, ...fromHistory(item, members) })))
    else if (members.length) list.prepend([{ id: 'kickoff', role: 'system', type: 'kickoff', text: '' }])
  }

  async function fetchHistory() {
    const items = await api.groupChat.getMessages(sessionId, { page: 1, limit: 30 })
    // They may already hold a turn that is being sent, whose ids are known only from its response.
    await until(() => list.all.some(({ pending }) => pending)).toBe(false)
    return items
  }

  const history = useLoader(fetchHistory, { onData: show, onError: () => show([]) })
  void history.load()
  return history
}
