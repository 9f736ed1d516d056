import type { RelationGraph, RelationGraphPayload } from '../../src/api/modules/agentRelation'
import { allAgents, findAgent, ownAgent, type Agent } from '../agents'
import { Refusal, type Call, type Service } from '../service'
import { slice } from '../state'

function sampleGraph(): RelationGraphPayload {
  const nodes = [
    ['2001', 50, 50],
    ['2002', 28, 16],
    ['2003', 80, 24],
    ['2004', 70, 82],
    ['3101', 20, 70],
  ] as const
  const edges = [
    ['2001', '2002', '青梅竹马；总在巷口等她'],
    ['2001', '2003', '师徒'],
    ['2001', '2004', '挚友'],
    ['2004', '2001', '宿敌'],
    ['2002', '3101', '秘密同盟'],
    ['2001', '3101', '挚友'],
  ]
  return {
    graphAgentId: '2001',
    nodes: nodes.map(([agentId, x, y], sort) => ({ agentId, x, y, sort })),
    edges: edges.map(([sourceAgentId, targetAgentId, relationName], sort) => ({
      sourceAgentId,
      targetAgentId,
      relationName,
      direction: 0,
      sort,
    })),
  }
}

/** The stored graphs, by the id of their doll. */
export const graphsOf = slice(() => new Map([['2001', sampleGraph()]]))

const recordOf = (call: Call, { agentId, agentName, agentLogo, introduction, userId }: Agent) => ({
  agentId,
  agentName,
  agentLogo,
  introduce: introduction,
  own: userId === call.user.id,
})

/** Dolls that were deleted since the graph was saved are left out, with their lines. */
function graphOf(call: Call, { agentId, agentName }: Agent): RelationGraph {
  const graph = graphsOf(call).get(agentId)
  if (!graph) throw new Refusal(404, { zh: '关系图未创建', en: 'Relation graph not found' })
  return {
    graphAgentName: agentName,
    nodes: graph.nodes.flatMap(node => {
      const agent = findAgent(call, node.agentId)
      return agent ? { ...node, ...recordOf(call, agent) } : []
    }),
    edges: graph.edges.filter(
      edge => findAgent(call, edge.sourceAgentId) && findAgent(call, edge.targetAgentId),
    ),
  }
}

export function agentRelation(service: Service) {
  service.on('GET /agent/relation/candidates', call =>
    allAgents(call)
      .filter(agent => agent.userId === call.user.id || agent.publishStatus === 1)
      .filter(agent => agent.agentName.includes(call.query.keyword ?? ''))
      .slice(0, Number(call.query.limit) || 100)
      .map(agent => recordOf(call, agent)),
  )
  service.on('GET /agent/relation/{agentId}', call => graphOf(call, ownAgent(call)))
  service.on('POST /agent/relation', call => {
    const agent = ownAgent(call, call.body.graphAgentId)
    graphsOf(call).set(agent.agentId, call.body)
    return graphOf(call, agent)
  })
  service.on('DELETE /agent/relation/{agentId}', call => void graphsOf(call).delete(ownAgent(call).agentId))
}
