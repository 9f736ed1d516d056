import { proxyRefs, ref } from 'vue'
import { api } from '@/api'
import { useAppEvent } from '@/shell/events'
import type { Chat } from '../chat'
import { buildHistoryBlock, type ChatHistoryRecord, type ChatHistorySession } from './history-records'
import type { ChatMessageRecord } from './message'

const maxSessions = 100

/** Earlier conversations, one session at a time, the newest first. */
export function createHistory(
  chat: Pick<Chat, 'agentId' | 'list' | 'trial' | 'preferences' | 'replyVersions'>,
) {
  const historyLoading = ref(false)
  const historyFailed = ref(false)
  /** All sessions that this page shows are there; the history page has the others. */
  const historyHintVisible = ref(false)
  let sessions: ChatHistorySession[] | undefined
  let loaded = 0
  let sequence = 0
  /** Moves on when the history is cleared: what was asked for before is not shown any more. */
  let generation = 0

  /** Loads the next older session, the newest at first. */
  async function requestNextHistorySession(): Promise<void> {
    if (chat.trial.trial || historyLoading.value || (sessions && loaded >= sessions.length)) return
    const asked = generation
    historyLoading.value = true
    historyFailed.value = false
    try {
      const listed = sessions ?? (await listSessions())
      if (asked !== generation) return
      sessions = listed
      const session = sessions[loaded]
      if (session) {
        const records = await fetchSession(session.sessionId!)
        if (asked !== generation) return
        const block = buildHistoryBlock(session, records, () => `h${++sequence}`)
        if (chat.preferences.receiveMode === 'voice') for (const row of block) row.showText = false
        chat.list.prepend(block)
        if (!loaded++) void chat.replyVersions.loadRegenHistory()
      }
      historyHintVisible.value = loaded >= maxSessions
    } catch (error) {
      console.warn('[chat] history not loaded', error)
      historyFailed.value = asked === generation
    } finally {
      if (asked === generation) historyLoading.value = false
    }
  }

  async function fetchSession(sessionId: string): Promise<ChatHistoryRecord[]> {
    const { data } = await api.agent.getAgentChatHistory(chat.agentId, sessionId)
    return Array.isArray(data) ? data : (data?.list ?? [])
  }

  async function listSessions(): Promise<ChatHistorySession[]> {
    const { data } = await api.agent.getAgentSessions(chat.agentId, { page: 1, limit: maxSessions })
    const listed: ChatHistorySession[] = Array.isArray(data) ? data : (data?.list ?? [])
    return listed.filter(session => session.sessionId).slice(0, maxSessions)
  }

  /** Asks for the sound of an earlier message and keeps it with the message. */
  async function resolveHistoryAudioList(record: ChatMessageRecord): Promise<string[]> {
    const clips = await Promise.all(
      (record.audioIds ?? []).map(async id => {
        const token = await api.agent.getAudioId(id).then(
          reply => reply.data,
          () => '',
        )
        return token && api.agent.playUrl(token)
      }),
    )
    return (record.clips = clips.filter(Boolean))
  }

  useAppEvent('CHAT_HISTORY_CLEARED', ({ agentId }) => {
    if (String(agentId) !== chat.agentId) return
    generation++
    sessions = []
    loaded = 0
    historyLoading.value = historyFailed.value = historyHintVisible.value = false
    chat.list.clear()
  })

  return proxyRefs({
    historyLoading,
    historyFailed,
    historyHintVisible,
    requestNextHistorySession,
    fetchSession,
    resolveHistoryAudioList,
  })
}
