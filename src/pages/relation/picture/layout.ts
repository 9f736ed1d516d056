import { clamp } from '@vueuse/core'
import type { Theme } from '@/utils/app/theme'
import {
  box,
  textLine,
  type Drawing,
  type MeasureText,
  type Paint,
  type Picture,
  type Point,
  type Shape,
  type Size,
} from '@/utils/drawing'
import { flatLines, flatPoint } from '../canvas/geometry'
import { relationColorMap, type Graph, type RelationNode } from '../model'
import { texts } from '../texts'

interface GraphPicture {
  graph: Graph
  /** The canvas on screen, whose proportions the picture takes. */
  canvas: Size
  /** One for each node. */
  portraits: (Picture | undefined)[]
  theme: Theme
}

const width = 700
const labelSize = 18
const badgeSize = 15
const legendSize = 17

const palettes = {
  day: {
    paper: '#fbf5ea',
    dot: 'rgba(160,126,71,0.16)',
    pill: '#fffdf9',
    blank: '#e4d3ac',
    rootRing: '#cda372',
    ownRing: 'rgba(190,155,99,0.75)',
    name: '#3c342a',
  },
  night: {
    paper: '#12172e',
    dot: 'rgba(214,226,255,0.13)',
    pill: '#1f2540',
    blank: '#232b4e',
    rootRing: '#c9a26a',
    ownRing: 'rgba(233,222,190,0.55)',
    name: '#e4ded2',
  },
}

const pill = ([x, y]: Point, { width, height }: Size, paint: Paint): Shape => ({
  kind: 'box',
  box: box(x - width / 2, y - height / 2, width, height),
  radius: height / 2,
  ...paint,
})

function dots(height: number, fill: string): Shape[] {
  const gap = 35
  const shapes: Shape[] = []
  for (let y = gap / 2; y < height; y += gap)
    for (let x = gap / 2; x < width; x += gap)
      shapes.push({ kind: 'circle', center: [x, y], radius: 1.68, fill })
  return shapes
}

function personOutline([x, y]: Point, radius: number): Shape[] {
  const paint = { stroke: '#c9a26a', lineWidth: 3.5 }
  const shoulders: Shape = { kind: 'circle', center: [x, y + 0.72 * radius], radius: 0.56 * radius, ...paint }
  return [
    { kind: 'circle', center: [x, y - 0.2 * radius], radius: 0.24 * radius, ...paint },
    { kind: 'clip', box: box(x - radius, y, 2 * radius, 0.72 * radius), shapes: [shoulders] },
  ]
}

function badge(x: number, bottom: number): Shape[] {
  const size = { width: (texts.current.length + 1) * badgeSize, height: 1.6 * badgeSize }
  const center: Point = [x, bottom - size.height / 2]
  return [
    pill(center, size, { fill: '#c76b77' }),
    textLine(texts.current, center, badgeSize, '#ffffff', 'middle', 'center'),
  ]
}

function nodeShapes(
  node: RelationNode,
  picture: Picture | undefined,
  isRoot: boolean,
  size: Size,
  theme: Theme,
): Shape[] {
  const palette = palettes[theme]
  const { x, y } = flatPoint(node, size)
  const center: Point = [x, y]
  const radius = width * (isRoot ? 0.064 : 0.052)
  const ring = isRoot ? palette.rootRing : node.own ? palette.ownRing : 'rgba(199,107,119,0.7)'
  return [
    { kind: 'circle', center, radius, fill: palette.blank },
    { kind: 'picture', picture, box: box(x - radius, y - radius, 2 * radius, 2 * radius), radius },
    ...(!picture && theme === 'night' ? personOutline(center, radius) : []),
    { kind: 'circle', center, radius, stroke: ring, lineWidth: 4.2 },
    textLine(
      node.agentName || texts.unnamedDoll,
      [x, y + radius + 0.45 * labelSize],
      labelSize,
      palette.name,
      'top',
      'center',
    ),
    ...(isRoot ? badge(x, y - radius - 5.6) : []),
  ]
}

/** Below the graph, which it would cover on a short phone. */
function legend(entries: [title: string, color: string][], top: number, measure: MeasureText) {
  if (!entries.length) return { height: top, shapes: [] }
  const margin = 21
  const row = 1.7 * legendSize
  const widest = Math.max(...entries.map(([title]) => measure(title, { size: legendSize })))
  const boxHeight = 1.2 * margin + entries.length * row
  const area = box(margin, top, 2 * margin + 1.3 * legendSize + widest, boxHeight)
  const shapes: Shape[] = [
    { kind: 'box', box: area, radius: 14, fill: 'rgba(255,253,248,0.92)', stroke: 'rgba(190,155,99,0.4)' },
    ...entries.flatMap(([title, fill], index): Shape[] => {
      const [x, y] = [area.x + margin, area.y + 0.6 * margin + (index + 0.5) * row]
      return [
        { kind: 'circle', center: [x + 0.35 * legendSize, y], radius: 0.35 * legendSize, fill },
        textLine(title, [x + 1.3 * legendSize, y], legendSize, '#5b5043', 'middle'),
      ]
    }),
  ]
  return { height: Math.ceil(top + boxHeight + margin), shapes }
}

export function layoutGraphPicture(
  { graph, canvas, portraits, theme }: GraphPicture,
  measure: MeasureText,
): Drawing {
  const ratio = canvas.width && canvas.height ? canvas.height / canvas.width : 1.06
  const size = { width, height: clamp(Math.round(width * ratio), 420, 1200) }
  const palette = palettes[theme]
  const lines = flatLines(graph, size)
  const curves = lines.map(({ path, color }): Shape => ({
    kind: 'path',
    path,
    stroke: color,
    lineWidth: 2.8,
  }))
  const labels = lines.flatMap(({ title, color, middle: { x, y } }) => [
    pill(
      [x, y],
      { width: measure(title, { size: labelSize }) + 1.2 * labelSize, height: 1.7 * labelSize },
      { fill: palette.pill, stroke: color },
    ),
    textLine(title, [x, y], labelSize, color, 'middle', 'center'),
  ])
  const { height, shapes: legendShapes } = legend([...relationColorMap(graph.edges)], size.height, measure)
  return {
    width,
    height,
    shapes: [
      { kind: 'box', box: box(0, 0, width, height), fill: palette.paper },
      ...dots(height, palette.dot),
      ...curves,
      ...labels,
      ...graph.nodes.flatMap((node, index) =>
        nodeShapes(node, portraits[index], node.agentId === graph.graphAgentId, size, theme),
      ),
      ...legendShapes,
    ],
  }
}
