import { randomUUID } from 'node:crypto'
import type { VoiceprintRecord, VoiceSample } from '../../src/api/modules/voiceprint'
import { ownAgent } from '../agents'
import { chatsOf } from '../chat/history'
import { dateTimeAgo, dateTimeOf } from '../dates'
import { byId, removeEntry } from '../records'
import { Refusal, type Call, type Service } from '../service'
import { userSlice, type UserScope } from '../state'

/** The user's voice messages to a doll, the newest first. */
const samplesOf = (scope: UserScope, agentId: string): VoiceSample[] =>
  chatsOf(scope)
    .sessions.filter(session => session.agentId === agentId)
    .flatMap(({ rows }) => rows)
    .sort((a, b) => b.createdAt - a.createdAt)
    .flatMap(({ chatType, audioId, content }) => (chatType === 1 && audioId ? [{ audioId, content }] : []))

/** The sample doll 月见 knows her owner's voice. */
export const voiceprintsOf = userSlice((user, state): VoiceprintRecord[] =>
  samplesOf({ user, state }, '2001')
    .slice(1, 2)
    .map(({ audioId, content }) => ({
      id: '7001',
      agentId: '2001',
      audioId,
      audioContent: content,
      sourceName: '栗子',
      introduce: '借书证零零一号，给娃娃做衣服的人',
      createDate: dateTimeAgo(24),
    })),
)

const ownVoiceprint = (call: Call, id: string): VoiceprintRecord =>
  byId(voiceprintsOf(call), id, { zh: '这个声纹已经不在了', en: 'This voiceprint is no longer there' })

/** The fields that a user may set, checked. */
function readFields(call: Call & { body: VoiceprintRecord }) {
  const { audioId, audioContent, sourceName, introduce } = call.body
  if (!sourceName?.trim() || !audioId)
    throw new Refusal(400, { zh: '姓名和声纹向量不能为空', en: 'Enter a name and choose a voice sample' })
  return { agentId: ownAgent(call, call.body.agentId).agentId, audioId, audioContent, sourceName, introduce }
}

export function voiceprint(service: Service) {
  service.on('GET /agent/voice-print/list/{agentId}', call => {
    const { agentId } = ownAgent(call)
    return voiceprintsOf(call).filter(one => one.agentId === agentId)
  })
  service.on('GET /agent/{agentId}/chat-history/user', call => samplesOf(call, ownAgent(call).agentId))
  service.on('POST /agent/voice-print', call => {
    voiceprintsOf(call).push({ ...readFields(call), id: randomUUID(), createDate: dateTimeOf(Date.now()) })
  })
  service.on('PUT /agent/voice-print', call => {
    Object.assign(ownVoiceprint(call, call.body.id), readFields(call))
  })
  service.on('DELETE /agent/voice-print/{id}', call => {
    removeEntry(voiceprintsOf(call), ownVoiceprint(call, call.params.id))
  })
}
