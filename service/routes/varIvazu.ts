import { allAgents, findAgent } from '../agents'
import { Refusal, type Call, type Service } from '../service'
import { addAgent } from './agent'

/** A doll that everybody may see and talk to on trial. */
function publicAgent(call: Call) {
  const found = findAgent(call, call.params.agentId)
  if (found?.publishStatus !== 1) throw new Refusal(404, '这只娃已经不在世界里了')
  return found
}

export function varIvazu(service: Service) {
  service.on(
    'GET /agent/word/agentInfo/{agentId}',
    call => {
      const { agentId, agentName, agentLogo, agentAvatar, systemPrompt, userId } = publicAgent(call)
      const copy = allAgents(call).find(
        agent => agent.oriId === agentId && call.user && agent.userId === call.user.id,
      )
      return {
        agentId,
        agentName,
        agentLogo,
        agentImages: [agentAvatar],
        systemPrompt,
        userId,
        enableSubscribe: Boolean(copy),
        myAgentId: copy?.agentId,
      }
    },
    { isPublic: true },
  )
  service.on('POST /agent/word/copy/{agentId}', call => {
    const original = publicAgent(call)
    const name = String(call.body.agentName ?? '').trim()
    if (!name) throw new Refusal(400, '请输入娃的姓名')
    return addAgent(call, {
      ...original,
      agentName: name,
      oriId: original.agentId,
      publishStatus: 2,
      citedCnt: 0,
      adoptCnt: null,
    })
  })
}
