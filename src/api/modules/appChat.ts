import { call, upload } from '../call'

export const appChat = {
  vision: (file: Blob) => upload(`/app/chat/vision`, file),
  audio: (file: Blob) => upload(`/app/chat/audio`, file),
  prepareCall: call()('POST /app/chat/call/prepare?agentId={id}'),
  regenerate: call()('POST /app/chat/regenerate'),
  regenerateHistory: call()('POST /app/chat/regenerate/history'),
  regenerateSelect: call()('POST /app/chat/regenerate/select'),
  transferJudge: call()('POST /app/chat/transfer/judge'),
  suggestions: call()('POST /app/chat/suggestions'),
  actionSuggestions: call()('POST /app/chat/action-suggestions'),
  deleteHistory: call()('POST /app/chat/history/delete'),
  clearHistory: call()('POST /app/chat/history/clear'),
  createShare: call()('POST /app/chat/share'),
}
