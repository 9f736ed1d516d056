import { call, listCall } from '../call'

/** A named speaker whom a doll recognises by one of the user's voice messages. */
export interface VoiceprintRecord {
  /** Empty for a new one, as is `createDate`. */
  id: string
  agentId: string
  audioId: string
  /** What was said in the sample. */
  audioContent: string
  /** The speaker's name. */
  sourceName: string
  introduce: string
  createDate: string
}

/** A listed voiceprint may lack fields, and may carry its sample's text as `content`. */
export type ListedVoiceprint = Partial<VoiceprintRecord> & { id: string; content?: string }

export interface VoiceSample {
  audioId: string
  content: string
}

const strict = true

export const voiceprint = {
  getVoicePrintList: listCall<ListedVoiceprint>({ strict })('GET /agent/voice-print/list/{agentId}'),
  /** The user's voice messages to a doll. */
  getChatHistory: listCall<VoiceSample>({ strict })('GET /agent/{agentId}/chat-history/user'),
  createVoicePrint: call<void, VoiceprintRecord>({ strict })('POST /agent/voice-print'),
  deleteVoicePrint: call<void>({ strict })('DELETE /agent/voice-print/{id}'),
  updateVoicePrint: call<void, VoiceprintRecord>({ strict })('PUT /agent/voice-print'),
  getAudioToken: call<string>({ strict, isRead: true, asksLogin: true })('POST /agent/audio/{audioId}'),
}
