import type { AgentConfigRecord, AgentConfigUpdate } from '../../src/api/modules/agent'
import { findAgent, type Agent } from '../agents'
import type { WithLines } from '../language'
import { reviewStatusOf } from '../live2d/packages'
import type { Call } from '../service'

const defaultConfig: AgentConfigRecord = {
  llmModelId: 'llm-daily',
  memModelId: 'mem-local',
  asrModelId: 'asr-standard',
  vadModelId: 'vad-standard',
  ttsModelId: 'tts-porcelain',
  ttsVoiceId: 'voice-moon',
  chatHistoryConf: 1,
  advancedStatus: 1,
}

export function configRecordOf(scope: Pick<Call, 'state'>, doll: Agent): WithLines<AgentConfigRecord> {
  const { agentId, agentName, agentLogo, agentAvatar, systemPrompt, publishStatus, oriId } = doll
  const origin = findAgent(scope, oriId)
  return {
    ...defaultConfig,
    agentCode: `AGT_${agentId}`,
    agentImages: [...new Set([agentLogo, agentAvatar])],
    openings: [doll.greeting],
    ...(oriId && { ttsVoiceId: '-1' }),
    ...doll.config,
    live2dAuditStatus: reviewStatusOf(scope, doll),
    agentName,
    agentLogo,
    systemPrompt,
    publishStatus,
    oriId,
    ...(origin && {
      oriVisible: origin.publishStatus === 1,
      simpleVO: { id: origin.agentId, agentName: origin.agentName, agentDescription: origin.introduction },
    }),
  }
}

/** Fields that the body lacks keep their values. */
export function saveConfig(doll: Agent, body: Partial<AgentConfigUpdate>) {
  const {
    agentName = doll.agentName,
    systemPrompt = doll.systemPrompt,
    agentLogo = doll.agentLogo,
    ...rest
  } = body
  if (agentLogo !== doll.agentLogo) doll.agentAvatar = agentLogo
  Object.assign(doll, { agentName, systemPrompt, agentLogo, config: { ...doll.config, ...rest } })
}
