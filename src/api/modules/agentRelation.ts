import { call, listCall, type Flag, type Id } from '../call'

/** A doll among the candidates or in a graph. The service has several names for most fields. */
export interface RelationAgentRecord {
  agentId?: Id | null
  id?: Id | null
  agentName?: string | null
  name?: string | null
  agentLogo?: string | null
  logo?: string | null
  systemPrompt?: string | null
  roleIntroduce?: string | null
  description?: string | null
  introduce?: string | null
  summaryMemory?: string | null
  own?: Flag | null
  /** A node's position, in percent of the canvas. */
  x?: number | string | null
  y?: number | string | null
}

export interface RelationEdgeRecord {
  sourceAgentId?: Id | null
  targetAgentId?: Id | null
  /** The descriptions, joined by "；". */
  relationName?: string | null
}

export interface RelationGraph {
  graphAgentName?: string | null
  nodes?: RelationAgentRecord[] | null
  edges?: RelationEdgeRecord[] | null
}

export interface RelationGraphPayload {
  graphAgentId: string
  nodes: { agentId: string; x: number; y: number; sort: number }[]
  edges: { sourceAgentId: string; targetAgentId: string; relationName: string; direction: 0; sort: number }[]
}

export const agentRelation = {
  getCandidates: listCall<RelationAgentRecord, { keyword?: string; limit?: number }>()(
    'GET /agent/relation/candidates',
  ),
  getGraph: call<RelationGraph | null>()('GET /agent/relation/{agentId}'),
  saveGraph: call<RelationGraph | null, RelationGraphPayload>()('POST /agent/relation'),
  clearGraph: call<void>()('DELETE /agent/relation/{agentId}'),
}
