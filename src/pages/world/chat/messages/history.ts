import { computed, proxyRefs, ref, shallowRef } from 'vue'
import { api } from '@/api'
import { requireLogin } from '@/api/login'
import type { ChatHistorySession } from '@/api/modules/agent'
import type { VoiceReply } from '@/api/modules/appChat'
import { describeError } from '@/platform/log'
import { findRow, mergeRows, pairRows, rowsAbove, wordsOf } from '@/features/conversation/stored-rows'
import { useAppEvent } from '@/shell/events'
import { latestExchangeOf, type ChatMessageRecord, type Id, type MessageList } from './message'
import type { Session } from '../turns/session'
import type { Trial } from '../turns/trial'
import type { Preferences } from '../settings/preferences'
import type { ReplyVersions } from '../actions/reply-versions'
import { buildHistoryBlock, mergeAssistantHistoryTurns } from './history-records'

const maxSessions = 100

/** A message of the user and its reply, as the service has stored them. */
export interface StoredExchange extends VoiceReply {
  /** Undefined as long as the doll has not answered. */
  replyText?: string
  audioIds?: Id[]
  /** Of a picture. */
  imageUrl?: string
}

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
  /** What was said before the history had loaded was found in it, but may repeat an earlier exchange. */
  const needsComparison = ref(false)
  const sessions = shallowRef<ChatHistorySession[]>()
  const loaded = ref(0)
  let sequence = 0
  const nextId = () => `h${++sequence}`
  /** Incremented when the history is cleared, which discards pending responses. */
  let generation = 0

  async function requestNextHistorySession(): Promise<void> {
    if (trial.trial || historyLoading.value || (sessions.value && loaded.value >= sessions.value.length))
      return
    const asked = generation
    historyLoading.value = true
    historyFailed.value = false
    try {
      const listed = sessions.value ?? (await listSessions())
      if (asked !== generation) return
      sessions.value = listed
      const next = listed[loaded.value]
      if (next) {
        const rows = await fetchSession(next)
        if (asked !== generation) return
        const { reply } = latestExchangeOf(list.messages)
        prependSession(next, rows)
        if (!loaded.value++) session.sessionIds.add(next.sessionId!)
        if (reply !== latestExchangeOf(list.messages).reply) void replyVersions.loadRegenHistory()
      }
      historyHintVisible.value = loaded.value >= maxSessions
    } catch (error) {
      console.warn('[chat] history not loaded', describeError(error))
      historyFailed.value = asked === generation
    } finally {
      if (asked === generation) historyLoading.value = false
    }
  }

  async function retry() {
    if (await requireLogin()) await requestNextHistorySession()
  }

  function prependSession({ sessionId }: ChatHistorySession, rows: readonly ChatMessageRecord[]) {
    // After a slow or failed load the session may already contain messages that are on this page.
    const missing = session.sessionIds.has(sessionId!) ? rowsAbove(list.all, rows) : rows
    needsComparison.value ||= missing.length < rows.length
    // What is left may be only the separator.
    if (missing.length > 1 || missing === rows)
      list.prepend(withPreference(mergeAssistantHistoryTurns(missing)))
  }

  function withPreference(rows: ChatMessageRecord[]) {
    if (preferences.receiveMode === 'voice') for (const row of rows) row.showText = false
    return rows
  }

  /** Whether the page knows what was stored before its own messages. */
  const isLoaded = computed(() => !!sessions.value && (!!loaded.value || !sessions.value.length))

  /** Reads the newest session, the newest one of before and those of this visit. */
  async function fetchLatest(): Promise<ChatMessageRecord[]> {
    const listed = await listSessions()
    if (listed[0]) session.sessionIds.add(listed[0].sessionId!)
    const visited = listed.filter(({ sessionId }) => session.sessionIds.has(sessionId!)).reverse()
    return (await Promise.all(visited.map(fetchSession))).flat()
  }

  /** Looks up the ids of the messages that were sent on this page; only the service knows them. */
  async function resolveLiveHistoryIds() {
    const rows = await fetchLatest()
    // Without the earlier history, any old recording could be a new one.
    pairRows(isLoaded.value ? list.all : list.all.filter(wordsOf), rows)
  }

  /**
   * Returns a function for what the service has of a message, undefined if it lacks the message. Rejects or throws if
   * that cannot be told.
   */
  async function compare(): Promise<(message: ChatMessageRecord) => StoredExchange | undefined> {
    if (trial.trial) throw new Error('A trial has no history')
    if (!isLoaded.value) await requestNextHistorySession()
    if (!isLoaded.value) throw new Error('The earlier history is unknown')
    const rows = await fetchLatest()
    return message => {
      const row = findRow(message, list.messages, rows)
      if (!row) return undefined
      const [reply] = mergeAssistantHistoryTurns(rows.slice(rows.indexOf(row) + 1))
      return {
        sttText: row.text,
        imageUrl: row.imageUrl,
        ...(reply?.role === 'assistant' && { replyText: reply.text, audioIds: reply.audioIds }),
      }
    }
  }

  /** Shows what was said on another device meanwhile, unless an answer is due. */
  async function catchUp(isDue: () => boolean) {
    if (trial.trial || !isLoaded.value || isDue()) return
    const asked = generation
    const rows = await fetchLatest()
    if (asked !== generation || isDue()) return
    needsComparison.value = false
    pairRows(list.all, rows)
    const last = list.messages.at(-1)
    // The rows of the other sessions stay: those were not read.
    const isRead = ({ sessionId }: ChatMessageRecord) => !sessionId || session.sessionIds.has(sessionId)
    const recent = mergeRows(list.all.filter(isRead), withPreference(mergeAssistantHistoryTurns(rows)))
    list.update([...list.all.filter(row => !isRead(row)), ...recent])
    if (last === list.messages.at(-1)) return
    void list.follow()
    void replyVersions.loadRegenHistory()
  }

  const findStored = async (message: ChatMessageRecord) => (await compare())(message)

  /** The same for `sendOnce`. It rejects while the service has the message without a reply. */
  async function findReply(message: ChatMessageRecord): Promise<StoredExchange | undefined> {
    const stored = await findStored(message)
    if (stored && stored.replyText === undefined) throw new Error('The doll has not answered yet')
    return stored
  }

  const fetchSession = async (stored: ChatHistorySession) =>
    buildHistoryBlock(stored, await api.agent.getAgentChatHistory(agentId, stored.sessionId!), nextId)

  async function listSessions(): Promise<ChatHistorySession[]> {
    const listed = await api.agent.getAgentSessions(agentId, { page: 1, limit: maxSessions })
    return listed.filter(({ sessionId }) => sessionId).slice(0, maxSessions)
  }

  useAppEvent('CHAT_HISTORY_CLEARED', cleared => {
    if (String(cleared.agentId) !== agentId) return
    generation++
    sessions.value = []
    loaded.value = 0
    historyLoading.value = historyFailed.value = historyHintVisible.value = false
    list.clear()
  })

  return proxyRefs({
    isLoaded,
    historyLoading,
    historyFailed,
    historyHintVisible,
    needsComparison,
    requestNextHistorySession,
    retry,
    resolveLiveHistoryIds,
    compare,
    findStored,
    findReply,
    catchUp,
  })
}
