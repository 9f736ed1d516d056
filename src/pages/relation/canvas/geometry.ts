import { clamp } from '@vueuse/core'
import type { Box, Size } from '@/utils/drawing'
import { hashText } from '@/utils/format/hash'
import { groupBy } from '@/utils/format/lists'
import {
  findNode,
  getEdgeTitle,
  relationColorMap,
  type Graph,
  type Position,
  type RelationEdge,
  type RelationNode,
} from '../model'

/** Pixels from the canvas's top left; z points at the viewer. */
export interface Vector {
  x: number
  y: number
  z: number
}

/** A quadratic Bézier curve from `a` to `b`. */
interface Curve {
  a: Vector
  control: Vector
  b: Vector
}

const bend = 0.12
const depthRatio = 0.34
const segmentCount = 32

const distance = (a: Vector, b: Vector) => Math.hypot(b.x - a.x, b.y - a.y, b.z - a.z)

/** The curve's middle lies `offset` beside the straight line, in the canvas plane. */
function curveBetween(a: Vector, b: Vector, offset = bend * distance(a, b)): Curve {
  const length = Math.hypot(b.x - a.x, b.y - a.y)
  const [normalX, normalY] = length ? [(a.y - b.y) / length, (b.x - a.x) / length] : [1, 0]
  const control = {
    x: (a.x + b.x) / 2 + 2 * offset * normalX,
    y: (a.y + b.y) / 2 + 2 * offset * normalY,
    z: (a.z + b.z) / 2,
  }
  return { a, control, b }
}

function pointOn({ a, control, b }: Curve, t: number): Vector {
  const along = (axis: keyof Vector) =>
    (1 - t) ** 2 * a[axis] + 2 * (1 - t) * t * control[axis] + t ** 2 * b[axis]
  return { x: along('x'), y: along('y'), z: along('z') }
}

export const flatPoint = ({ x, y }: Position, { width, height }: Size): Vector => ({
  x: (width * x) / 100,
  y: (height * y) / 100,
  z: 0,
})

const sortedEnds = (edge: RelationEdge) => [edge.sourceAgentId, edge.targetAgentId].sort()
const pairKey = (edge: RelationEdge) => sortedEnds(edge).join('__')

/** The lines of the flat view. Lines between the same two dolls bend to alternating sides, ever further out. */
export function flatLines(graph: Graph, size: Size) {
  const colors = relationColorMap(graph.edges)
  const pairs = groupBy(graph.edges, pairKey)
  return graph.edges.flatMap((edge, index) => {
    const [a, b] = sortedEnds(edge)
      .flatMap(id => findNode(graph, id) ?? [])
      .map(node => flatPoint(node, size))
    if (!b || !size.width || !size.height) return []
    const place = pairs.get(pairKey(edge))!.indexOf(edge)
    const step = bend * Math.min(distance(a, b), size.width, size.height)
    const curve = curveBetween(a, b, step * (Math.floor(place / 2) + 1) * (place % 2 ? -1 : 1))
    const title = getEdgeTitle(edge)
    const path = `M${a.x} ${a.y}Q${curve.control.x} ${curve.control.y} ${b.x} ${b.y}`
    return { index, title, color: colors.get(title)!, path, middle: pointOn(curve, 0.5) }
  })
}

/** The position under a point of the screen. In landscape the canvas is turned a quarter turn clockwise. */
export function positionAt({ x, y }: Position, rect: Box, zoom: number, landscape: boolean): Position {
  const [across, down] = [(x - rect.x) / rect.width, (y - rect.y) / rect.height]
  const unzoom = (share: number) => 50 + (100 * share - 50) / zoom
  return landscape ? { x: unzoom(down), y: unzoom(1 - across) } : { x: unzoom(across), y: unzoom(down) }
}

export interface Camera {
  /** Degrees about the vertical and the horizontal axis. */
  yaw: number
  pitch: number
  zoom: number
  /** From the viewer to the canvas, in px. */
  distance: number
}

/** From -1 to 1. */
export const hashUnit = (text: string) => (hashText(text) % 2001) / 1000 - 1

/** Where a point shows on the canvas, by the rule of CSS `perspective`. */
function project(point: Vector, { width, height }: Size, camera: Camera) {
  const [yaw, pitch] = [camera.yaw, camera.pitch].map(degrees => (degrees * Math.PI) / 180)
  const [x, y] = [point.x - width / 2, point.y - height / 2]
  const turnedZ = point.z * Math.cos(yaw) - x * Math.sin(yaw)
  const depth = y * Math.sin(pitch) + turnedZ * Math.cos(pitch)
  // The floor keeps a point that comes close to the viewer from growing without bound.
  const scale = (camera.zoom * camera.distance) / Math.max(camera.distance - depth, camera.distance / 5)
  return {
    x: width / 2 + scale * (x * Math.cos(yaw) + point.z * Math.sin(yaw)),
    y: height / 2 + scale * (y * Math.cos(pitch) - turnedZ * Math.sin(pitch)),
    scale,
    depth,
    opacity: 0.8 + 0.2 * clamp(depth / (0.6 * Math.min(width, height)), -1, 1),
  }
}

export type Projected = ReturnType<typeof project>

/** The 3D view: each doll but the root at a depth given by its id, and one line for each pair of dolls. */
export function projectGraph(graph: Graph, size: Size, camera: Camera) {
  if (!size.width || !size.height) return { nodes: [], lines: [] }
  const colors = relationColorMap(graph.edges)
  const maxDepth = depthRatio * Math.min(size.width, size.height)
  const pointOf = (node: RelationNode) => ({
    ...flatPoint(node, size),
    z: node.agentId === graph.graphAgentId ? 0 : hashUnit(node.agentId) * maxDepth,
  })
  return {
    nodes: graph.nodes.map(node => ({ node, at: project(pointOf(node), size, camera) })),
    lines: [...groupBy(graph.edges, pairKey).values()].flatMap(edges => {
      const [a, b] = [edges[0].sourceAgentId, edges[0].targetAgentId].map(id => findNode(graph, id))
      if (!a || !b) return []
      const curve = curveBetween(pointOf(a), pointOf(b))
      const points = Array.from({ length: segmentCount + 1 }, (_, index) =>
        project(pointOn(curve, index / segmentCount), size, camera),
      )
      return {
        title: [...new Set(edges.map(getEdgeTitle))].join('，'),
        color: colors.get(getEdgeTitle(edges[0]))!,
        path: `M${points.map(({ x, y }) => `${x} ${y}`).join('L')}`,
        middle: points[segmentCount / 2],
      }
    }),
  }
}
