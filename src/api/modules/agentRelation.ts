import { call } from '../call'

export const agentRelation = {
  getCandidates: call()('GET /agent/relation/candidates'),
  getGraph: call()('GET /agent/relation/{agentId}'),
  saveGraph: call()('POST /agent/relation'),
  clearGraph: call()('DELETE /agent/relation/{agentId}'),
}
