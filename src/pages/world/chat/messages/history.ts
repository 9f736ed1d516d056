import { proxyRefs, ref } from 'vue'
import { api } from '@/api'
import type { ChatHistoryRecord, ChatHistorySession } from '@/api/modules/agent'
import { describeError } from '@/platform/log'
import { useAppEvent } from '@/shell/events'
import type { ChatMessageRecord, MessageList } from './message'
import type { Session } from '../turns/session'
import type { Trial } from '../turns/trial'
import type { Preferences } from '../settings/preferences'
import type { ReplyVersions } from '../actions/reply-versions'
import { buildHistoryBlock, mapHistoryRecord } from './history-records'
import { findStoredTurn, pairStoredRows, type StoredTurn } from './stored-rows'

const maxSessions = 100

interface Dependencies {
  agentId: string
  list: MessageList
  session: Session
  trial: Trial
  preferences: Preferences
  replyVersions: ReplyVersions
}

export type ChatHistory = ReturnType<typeof createHistory>

/** Loads earlier sessions one at a time, the newest first. */
export function createHistory({ agentId, list, session, trial, preferences, replyVersions }: Dependencies) {
  const historyLoading = ref(false)
  const historyFailed = ref(false)
  /** The session limit is reached; older sessions are on the history page. */
  const historyHintVisible = ref(false)
  let sessions: ChatHistorySession[] | undefined
  let loaded = 0
  let sequence = 0
  /** Incremented when the history is cleared, which discards pending responses. */
  let generation = 0

  async function requestNextHistorySession(): Promise<void> {
    if (trial.trial || historyLoading.value || (sessions && loaded >= sessions.length)) return
    const asked = generation
    historyLoading.value = true
    historyFailed.value = false
    try {
      const listed = sessions ?? (await listSessions())
      if (asked !== generation) return
      sessions = listed
      const next = sessions[loaded]
      if (next) {
        const records = await fetchSession(next.sessionId!)
        if (asked !== generation) return
        prependSession(next, records)
        if (!loaded++) void replyVersions.loadRegenHistory()
      }
      historyHintVisible.value = loaded >= maxSessions
    } catch (error) {
      console.warn('[chat] history not loaded', describeError(error))
      historyFailed.value = asked === generation
    } finally {
      if (asked === generation) historyLoading.value = false
    }
  }

  function prependSession(stored: ChatHistorySession, records: ChatHistoryRecord[]) {
    // After a slow or failed load the session may already contain messages that are on this page.
    if (session.sessionIds.has(stored.sessionId!)) assignHistoryIds(records)
    const known = new Set(list.all.flatMap(message => message.historyIds ?? []))
    const missing = records.filter(({ id }) => !known.has(id!))
    if (records.length && !missing.length) return
    const block = buildHistoryBlock(stored, missing, () => `h${++sequence}`)
    if (preferences.receiveMode === 'voice') for (const row of block) row.showText = false
    list.prepend(block)
  }

  /** Looks up the ids of the messages that were sent on this page; only the service knows them. */
  async function resolveLiveHistoryIds() {
    const requests = [...session.sessionIds].filter(Boolean).map(fetchSession)
    assignHistoryIds((await Promise.all(requests)).flat())
  }

  /**
   * Asks whether the service has a message whose response was lost, and the doll's reply to it. A trial has no history,
   * so nothing is found there.
   */
  async function findStored(message: ChatMessageRecord): Promise<StoredTurn | undefined> {
    const latest = trial.trial ? undefined : (await listSessions(1)).at(0)
    if (!latest) return undefined
    const rows = buildHistoryBlock(latest, await fetchSession(latest.sessionId!), () => '')
    return findStoredTurn(message, list.messages, rows)
  }

  /** The same for `sendOnce`. It rejects while the service has the message without a reply. */
  async function findReply(message: ChatMessageRecord): Promise<StoredTurn | undefined> {
    const turn = await findStored(message)
    if (turn && turn.replyText === undefined) throw new Error('The doll has not answered yet')
    return turn
  }

  const assignHistoryIds = (records: ChatHistoryRecord[]) =>
    pairStoredRows(
      list.all,
      records.map(record => mapHistoryRecord(record, '')),
    )

  const fetchSession = (sessionId: string) => api.agent.getAgentChatHistory(agentId, sessionId)

  async function listSessions(limit = maxSessions): Promise<ChatHistorySession[]> {
    const listed = await api.agent.getAgentSessions(agentId, { page: 1, limit })
    return listed.filter(({ sessionId }) => sessionId).slice(0, limit)
  }

  useAppEvent('CHAT_HISTORY_CLEARED', cleared => {
    if (String(cleared.agentId) !== agentId) return
    generation++
    sessions = []
    loaded = 0
    historyLoading.value = historyFailed.value = historyHintVisible.value = false
    list.clear()
  })

  return proxyRefs({
    historyLoading,
    historyFailed,
    historyHintVisible,
    requestNextHistorySession,
    resolveLiveHistoryIds,
    findStored,
    findReply,
  })
}
