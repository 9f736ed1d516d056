import { call } from '../call'

export const voiceprint = {
  getVoicePrintList: call()('GET /agent/voice-print/list/{agentId}'),
  getChatHistory: call()('GET /agent/{agentId}/chat-history/user'),
  createVoicePrint: call()('POST /agent/voice-print'),
  deleteVoicePrint: call()('DELETE /agent/voice-print/{id}'),
  updateVoicePrint: call()('PUT /agent/voice-print'),
  getAudioToken: call()('POST /agent/audio/{audioId}'),
}
