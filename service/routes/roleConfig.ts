import { ownAgent } from '../agents'
import { configRecordOf, saveConfig } from '../role/record'
import { recall, requestReview } from '../role/review'
import { Refusal, type Call, type Service } from '../service'

function editableAgent(call: Call) {
  const doll = ownAgent(call)
  if ([6, 7].includes(doll.publishStatus)) throw new Refusal(403, '寄养的娃仅可查看，设定由原主人掌控')
  return doll
}

/** The calls of the role configuration page, from several namespaces. */
export function roleConfig(service: Service) {
  service.on('GET /agent/{agentId}', call => configRecordOf(call, ownAgent(call)))
  service.on('PUT /agent/{agentId}', call => saveConfig(editableAgent(call), call.body))
  service.on('PUT /agent/publishStatus/{agentId}', call => {
    const doll = editableAgent(call)
    if (call.body.publishStatus === '1') requestReview(doll)
    else recall(doll)
  })
}
