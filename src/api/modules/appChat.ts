import { apiBaseUrl } from '@/config'
import { call, customCall, omitEmpty, upload, type Id, type LocalFile } from '../call'
import { apiRequest, readAccessToken, uploadHeaders, withQuery } from '../http'

interface Conversation {
  agentId: Id
  sessionId?: string
}
interface Turn extends Conversation {
  /** A trial chat with a public doll. */
  trial?: boolean
}
/** The ticket and settings for one connection. */
export interface CallPrepareReply {
  ticket: string
  wsUrl: string
  remainingSeconds?: number
  format?: string
  sampleRate?: number
  frameMs?: number
}

/** A reply from an HTTP request; its text and audio may be in any of these fields. */
export interface WholeReply {
  replyText?: string
  text?: string
  response?: string
  audioUrl?: string
  replyAudioUrl?: string
  /** In seconds. */
  replyDuration?: number
}

export type VoiceReply = WholeReply & { sttText?: string }

/** The response to a picture; its text and audio may be in any of many fields. */
export type VisionReply = string | object | null | undefined

/** One version of a regenerated reply. */
export interface RegenVersion {
  text: string
  /** The version that the chat shows. */
  current?: boolean
}

export type RegenerateMode = 'edit' | 'refresh' | 'recall'

interface Transfer {
  agentId: Id
  /** In yuan, such as "13.14". */
  amount: string
  note?: string
}

/** `title`, `description` and `icon`, each also under its first letter. */
export type SuggestedAction = Record<string, string | undefined>

const turn = <T extends Turn>(record: T) => ({ ...record, trial: Boolean(record.trial) })

export const appChat = {
  hasToken: () => readAccessToken() !== '',
  /** Contains the token: never log it. */
  buildChatWsUrl: (agentId: Id, { trial, replyMode }: { trial?: boolean; replyMode?: string } = {}) =>
    withQuery(apiBaseUrl.replace(/^http/i, 'ws') + '/app/chat/ws', {
      ...omitEmpty({ agentId, token: readAccessToken() }),
      ...(trial && { trial: 1 }),
      ...(replyMode === 'text' && { replyMode }),
      riskNotice: 2,
    }),
  /** For a host whose own socket sends headers, which a browser's cannot. */
  buildChatWsHeader: uploadHeaders,
  prepareCall: customCall<CallPrepareReply>()('POST /app/chat/call/prepare', (agentId: Id) =>
    apiRequest<CallPrepareReply | null>('POST', withQuery('/app/chat/call/prepare', { agentId }), undefined, {
      asksLogin: false,
    }),
  ),

  vision: upload<VisionReply>()(
    'POST /app/chat/vision',
    (file: LocalFile, { agentId, question, sessionId }: Conversation & { question: string }) => ({
      file,
      part: 'image',
      fields: { agentId, question, ...omitEmpty({ sessionId }) },
    }),
  ),
  audio: upload<VoiceReply>()(
    'POST /app/chat/audio',
    (
      file: LocalFile,
      {
        agentId,
        replyMode,
        ...more
      }: Conversation & { format?: string; replyFormat?: string; replyMode?: string },
    ) => ({
      file,
      part: 'audio',
      fields: { agentId, ...omitEmpty(more), ...(replyMode === 'text' && { replyMode }) },
    }),
  ),

  regenerate: call<WholeReply & { sessionId?: string }>({ timeout: 60_000 })(
    'POST /app/chat/regenerate',
    turn<Turn & { text: string; mode: RegenerateMode }>,
  ),
  regenerateHistory: call<{ versions?: RegenVersion[] } | null>({ isRead: true })(
    'POST /app/chat/regenerate/history',
    turn<Turn>,
  ),
  regenerateSelect: call<{ replyText?: string }>()(
    'POST /app/chat/regenerate/select',
    turn<Turn & { text: string }>,
  ),
  transferJudge: call<{ outcome: 'KEPT' | 'RETURNED' } | null, Transfer>()('POST /app/chat/transfer/judge'),
  suggestions: call<{ suggestions?: string[] } | null>({ isRead: true })(
    'POST /app/chat/suggestions',
    ({ count = 3, ...record }: Turn & { count?: number }) => turn({ ...record, count }),
  ),
  actionSuggestions: call<{ options?: SuggestedAction[] } | null>({ isRead: true })(
    'POST /app/chat/action-suggestions',
    ({ count = 4, ...record }: Conversation & { actionType: string; count?: number }) => ({
      ...record,
      count,
    }),
  ),
  deleteHistory: call<{ deleted?: number } | null>()(
    'POST /app/chat/history/delete',
    turn<Turn & { ids: Id[] }>,
  ),
  clearHistory: call<void, { agentId: string }>()('POST /app/chat/history/clear'),
  createShare: call<{ url?: string } | null>()(
    'POST /app/chat/share',
    turn<Turn & { messages: { name?: string; text: string }[]; [field: string]: unknown }>,
  ),
}
