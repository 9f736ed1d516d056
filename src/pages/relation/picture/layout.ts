import { clamp } from '@vueuse/core'
import type { Theme } from '@/utils/app/theme'
import {
  box,
  palette,
  textLine,
  type Drawing,
  type MeasureText,
  type Paint,
  type Picture,
  type Point,
  type Shape,
  type Size,
} from '@/utils/drawing'
import { withAlpha } from '@/utils/format/color'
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
const [labelSize, badgeSize, legendSize] = [18, 15, 17]

const dotColors = { day: withAlpha(palette.day.gold, 0.16), night: 'rgba(214,226,255,0.13)' }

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

function personOutline([x, y]: Point, radius: number, stroke: string): Shape[] {
  const paint = { stroke, lineWidth: 3.5 }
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
  const colors = palette[theme]
  const { x, y } = flatPoint(node, size)
  const center: Point = [x, y]
  const radius = width * (isRoot ? 0.064 : 0.052)
  const ring = isRoot ? colors.gold : node.own ? colors.goldSoft : '#c76b77'
  return [
    { kind: 'circle', center, radius, fill: colors.surface2 },
    { kind: 'picture', picture, box: box(x - radius, y - radius, 2 * radius, 2 * radius), radius },
    ...(picture ? [] : personOutline(center, radius, colors.gold)),
    { kind: 'circle', center, radius, stroke: ring, lineWidth: 4.2 },
    textLine(
      node.agentName || texts.unnamedDoll,
      [x, y + radius + 0.45 * labelSize],
      labelSize,
      colors.ink,
      'top',
      'center',
    ),
    ...(isRoot ? badge(x, y - radius - 5.6) : []),
  ]
}

/** Below the graph, which it would cover on a short phone. */
function legend(entries: [title: string, color: string][], top: number, theme: Theme, measure: MeasureText) {
  const colors = palette[theme]
  if (!entries.length) return { height: top, shapes: [] }
  const [margin, row] = [21, 1.7 * legendSize]
  const widest = Math.max(...entries.map(([title]) => measure(title, { size: legendSize })))
  const boxHeight = 1.2 * margin + entries.length * row
  const area = box(margin, top, 2 * margin + 1.3 * legendSize + widest, boxHeight)
  const shapes: Shape[] = [
    { kind: 'box', box: area, radius: 14, fill: colors.surface, stroke: colors.line },
    ...entries.flatMap(([title, fill], index): Shape[] => {
      const [x, y] = [area.x + margin, area.y + 0.6 * margin + (index + 0.5) * row]
      return [
        { kind: 'circle', center: [x + 0.35 * legendSize, y], radius: 0.35 * legendSize, fill },
        textLine(title, [x + 1.3 * legendSize, y], legendSize, colors.ink2, 'middle'),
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
  const colors = palette[theme]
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
      { fill: colors.surface, stroke: color },
    ),
    textLine(title, [x, y], labelSize, color, 'middle', 'center'),
  ])
  const { height, shapes: legendShapes } = legend(
    [...relationColorMap(graph.edges)],
    size.height,
    theme,
    measure,
  )
  return {
    width,
    height,
    shapes: [
      { kind: 'box', box: box(0, 0, width, height), fill: colors.page },
      ...dots(height, dotColors[theme]),
      ...curves,
      ...labels,
      ...graph.nodes.flatMap((node, index) =>
        nodeShapes(node, portraits[index], node.agentId === graph.graphAgentId, size, theme),
      ),
      ...legendShapes,
    ],
  }
}
