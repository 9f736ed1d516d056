import { apiBaseUrl } from '@/config'
import { call, customCall, omitEmpty, upload, type Id, type LocalFile } from '../call'
import { apiRequest, readAccessToken, uploadHeaders, withQuery } from '../http'

interface Talk {
  agentId: Id
  sessionId?: string
}
interface Turn extends Talk {
  /** A trial chat with a public doll. */
  trial?: boolean
}
const turn = <T extends Turn>(record: T) => ({ ...record, trial: Boolean(record.trial) })

export const appChat = {
  hasToken: () => readAccessToken() !== '',
  /** Address of the conversation socket. It carries the login: never log it. */
  buildChatWsUrl: (agentId: Id, { trial, replyMode }: { trial?: boolean; replyMode?: string } = {}) =>
    withQuery(apiBaseUrl.replace(/^http/i, 'ws') + '/app/chat/ws', {
      ...omitEmpty({ agentId, token: readAccessToken() }),
      ...(trial && { trial: 1 }),
      ...(replyMode === 'text' && { replyMode }),
      riskNotice: 2,
    }),
  /** For sockets that take headers; a browser's takes none. */
  buildChatWsHeader: uploadHeaders,
  prepareCall: customCall<any>()('POST /app/chat/call/prepare', (agentId: Id) =>
    apiRequest('POST', withQuery('/app/chat/call/prepare', { agentId })),
  ),

  vision: upload()(
    'POST /app/chat/vision',
    (file: LocalFile, { agentId, question, sessionId }: Talk & { question: string }) => ({
      file,
      part: 'image',
      fields: { agentId, question, ...omitEmpty({ sessionId }) },
    }),
  ),
  audio: upload()(
    'POST /app/chat/audio',
    (
      file: LocalFile,
      { agentId, replyMode, ...more }: Talk & { format?: string; replyFormat?: string; replyMode?: string },
    ) => ({
      file,
      part: 'audio',
      fields: { agentId, ...omitEmpty(more), ...(replyMode === 'text' && { replyMode }) },
    }),
  ),

  regenerate: call()(
    'POST /app/chat/regenerate',
    turn<Turn & { text: string; mode: 'edit' | 'refresh' | 'recall' }>,
  ),
  regenerateHistory: call()('POST /app/chat/regenerate/history', turn<Turn>),
  regenerateSelect: call()('POST /app/chat/regenerate/select', turn<Turn & { text: string }>),
  transferJudge: call()('POST /app/chat/transfer/judge'),
  suggestions: call()('POST /app/chat/suggestions', ({ count = 3, ...record }: Turn & { count?: number }) =>
    turn({ ...record, count }),
  ),
  actionSuggestions: call()(
    'POST /app/chat/action-suggestions',
    ({ count = 4, ...record }: Talk & { actionType: string; count?: number }) => ({
      ...record,
      count,
    }),
  ),
  deleteHistory: call()('POST /app/chat/history/delete', turn<Turn & { ids: Id[] }>),
  clearHistory: call()('POST /app/chat/history/clear'),
  createShare: call()('POST /app/chat/share', turn<Turn & { messages: object[]; [field: string]: unknown }>),
}
