import { clamp } from '@vueuse/core'
import { ApiError, isMissing } from '@/api/errors'
import type {
  RelationAgentRecord,
  RelationEdgeRecord,
  RelationGraph,
  RelationGraphPayload,
} from '@/api/modules/agentRelation'
import { isOn, readList } from '@/utils/format/values'
import { texts } from './texts'

export interface RelationAgentItem {
  agentId: string
  agentName: string
  agentLogo: string
  intro: string
  own: boolean
}

/** Percent of the canvas, from its top left. */
export interface Position {
  x: number
  y: number
}

export type RelationNode = RelationAgentItem & Position

export interface RelationEdge {
  sourceAgentId: string
  targetAgentId: string
  relationName: string
}

/** Never changed in place, so a graph is its own undo snapshot and always names the doll that it belongs to. */
export interface Graph {
  readonly graphAgentId: string
  readonly nodes: readonly RelationNode[]
  /** The order decides the colours and the sides of parallel lines. */
  readonly edges: readonly RelationEdge[]
}

const relationPalette = [
  '#d26b72',
  '#c49a52',
  '#7fa06a',
  '#7e89a8',
  '#b58bb0',
  '#d98a5c',
  '#5fa8a0',
  '#a87fc4',
  '#c77b8b',
  '#6b95c4',
]

export const roundToHundredths = (value: number) => Math.round(value * 100) / 100

const normalizeAgentItem = (record: RelationAgentRecord, own = false): RelationAgentItem => ({
  agentId: String(record.agentId ?? record.id ?? ''),
  agentName: record.agentName || record.name || '',
  agentLogo: record.agentLogo || record.logo || '',
  intro:
    record.systemPrompt ||
    record.roleIntroduce ||
    record.description ||
    record.introduce ||
    record.summaryMemory ||
    '',
  own: own || isOn(record.own),
})

export const normalizeAgents = (records?: RelationAgentRecord[] | null, own = false) =>
  readList(records)
    .map(record => normalizeAgentItem(record, own))
    .filter(item => item.agentId)

const normalizePercent = (value: unknown, fallback: number) =>
  Number.isNaN(Number(value)) ? fallback : clamp(Number(value), 8, 92)

/** The centre for index 0; the others lie clockwise on a ring, from the top. */
function getDefaultPosition(index: number, count: number): Position {
  const radius = index === 0 ? 0 : count <= 4 ? 30 : 36
  const angle = ((index - 1) / Math.max(count - 1, 1)) * 2 * Math.PI - Math.PI / 2
  return { x: 50 + radius * Math.cos(angle), y: 50 + radius * Math.sin(angle) }
}

export const normalizeNodes = (records: RelationAgentRecord[]): RelationNode[] =>
  records.map((record, index) => {
    const { x, y } = getDefaultPosition(index, records.length)
    return {
      ...normalizeAgentItem(record),
      x: normalizePercent(record.x, x),
      y: normalizePercent(record.y, y),
    }
  })

export const normalizeEdge = (record: RelationEdgeRecord): RelationEdge => ({
  sourceAgentId: String(record.sourceAgentId ?? ''),
  targetAgentId: String(record.targetAgentId ?? ''),
  relationName: record.relationName ?? '',
})

/** The stored graph of a doll. Its root is added when it is missing, and centred when it is alone. */
export function readGraph(doll: RelationAgentItem, stored?: RelationGraph | null): Graph {
  const nodes = normalizeNodes(readList(stored?.nodes))
  const edges = nodes.length ? readList(stored?.edges).map(normalizeEdge) : []
  if (!nodes.some(node => node.agentId === doll.agentId)) nodes.unshift({ ...doll, own: true, x: 50, y: 50 })
  return {
    graphAgentId: doll.agentId,
    nodes: nodes.length > 1 ? nodes : [{ ...nodes[0], x: 50, y: 50 }],
    edges,
  }
}

/** Only the service itself can say so: a gateway's 404 must not lead to an empty graph over the stored one. */
export const isMissingGraphError = (error: unknown): boolean =>
  isMissing(error) ||
  (error instanceof ApiError &&
    error.status < 500 &&
    /不存在|未创建|not\s*found/i.test(error.data?.msg ?? ''))

export const findNode = (graph: Graph, agentId: string) => graph.nodes.find(node => node.agentId === agentId)

export function addAgentToGraph(graph: Graph, doll?: RelationAgentItem): Graph {
  if (!doll || findNode(graph, doll.agentId)) return graph
  const count = graph.nodes.length
  return { ...graph, nodes: [...graph.nodes, { ...doll, ...getDefaultPosition(count, count + 1) }] }
}

export const moveNode = (graph: Graph, agentId: string, { x, y }: Position): Graph => ({
  ...graph,
  nodes: graph.nodes.map(node =>
    node.agentId === agentId
      ? { ...node, x: normalizePercent(x, node.x), y: normalizePercent(y, node.y) }
      : node,
  ),
})

/** `latest` with what differs between `before` and `edited`, in the order of `edited`. */
function mergeLists<Item>(
  keyOf: (item: Item) => string,
  ...lists: [before: readonly Item[], edited: readonly Item[], latest: readonly Item[]]
): Item[] {
  const [from, to, now] = lists.map(list => new Map(list.map(item => [keyOf(item), item])))
  const isEdited = (key: string) => JSON.stringify(from.get(key)) !== JSON.stringify(to.get(key))
  return [...new Map([...to, ...now]).keys()].flatMap(key => (isEdited(key) ? to : now).get(key) ?? [])
}

/** The latest stored graph with the user's edits over it. Two texts of one line, each from another device, are two lines. */
export function mergeGraphs(before: Graph, edited: Graph, latest: Graph): Graph {
  const edges = mergeLists(edge => JSON.stringify(edge), before.edges, edited.edges, latest.edges)
  const ends = edges.flatMap(edge => [edge.sourceAgentId, edge.targetAgentId])
  const needed = edited.nodes.filter(({ agentId }) => ends.includes(agentId))
  const nodes = mergeLists(node => node.agentId, before.nodes, edited.nodes, [...needed, ...latest.nodes])
  return { ...latest, nodes, edges }
}

/** Each doll once, at the place of its first entry and with the fields of its last. */
export function mergeAgentLists(...lists: (readonly RelationAgentItem[])[]): RelationAgentItem[] {
  const merged = new Map<string, RelationAgentItem>()
  for (const item of lists.flat())
    if (item.agentId) merged.set(item.agentId, { ...item, own: item.own || !!merged.get(item.agentId)?.own })
  return [...merged.values()]
}

/** At least one description, which may be empty. */
export function splitRelationDescriptions(relationName: string): string[] {
  const descriptions = relationName.split(/[；;\n]/).flatMap(text => text.trim() || [])
  return descriptions.length ? descriptions : ['']
}

export const getEdgeTitle = (edge: RelationEdge) =>
  splitRelationDescriptions(edge.relationName)[0] || texts.untitledEdge

/** The colour of each title, in the order of first appearance. It is also the legend. */
export const relationColorMap = (edges: readonly RelationEdge[]) =>
  new Map(
    [...new Set(edges.map(getEdgeTitle))].map((title, index) => [
      title,
      relationPalette[index % relationPalette.length],
    ]),
  )

export const buildGraphPayload = ({ graphAgentId, nodes, edges }: Graph): RelationGraphPayload => ({
  graphAgentId,
  nodes: nodes.map(({ agentId, x, y }, sort) => ({
    agentId,
    x: roundToHundredths(x),
    y: roundToHundredths(y),
    sort,
  })),
  edges: edges.map((edge, sort) => ({ ...edge, relationName: edge.relationName.trim(), direction: 0, sort })),
})
