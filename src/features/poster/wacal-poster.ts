import { t } from '@/texts'
import { box, type Drawing, type Shape } from '@/utils/drawing'
import { firstCharacters } from '@/utils/format/text'
import { footer, posterWidth, textWriter, type PosterContext } from './poster'

/** One month's memories, moods and milestones: never to-dos or notes. */
export interface WacalPosterData {
  type: 'wacal'
  year?: number
  /** From `monthText`. */
  month?: string
  stats?: { memories?: number; dolls?: number; milestones?: number }
  /** Seven, from Sunday. */
  weekLabels?: string[]
  /** Seven to a row, from Sunday; null is an empty box. `dots` are colours. */
  cells?: ({ d: number; lunar?: string; isToday?: boolean; dots?: string[] } | null)[]
  dolls?: { name?: string; mood?: string; color?: string; memories?: number }[]
  /** The oldest first. */
  milestones?: { date?: string; doll?: string; title?: string; content?: string }[]
}

/** Lays out a part of the poster from `top` down. Its height includes the gap below it. */
type Section = (
  data: WacalPosterData,
  context: PosterContext,
  top: number,
) => { height: number; shapes: Shape[] }

const nothing = { height: 0, shapes: [] }
const centered = { align: 'center' } as const

const heading: Section = ({ year = '', month = '', stats }, { palette, measure, owner, logo }) => {
  const write = textWriter(measure)
  const title = t('shareSheet.wacalPosterTitle', { name: owner, month })
  const width = 222
  /** A long title is set smaller before it is cut. */
  const size = [24, 20, 18].find(size => measure(title, { size }) <= width) ?? 16
  const summary = t('shareSheet.wacalSummary', { year, month, count: stats?.dolls ?? 0 })
  return {
    height: 76,
    shapes: [
      { kind: 'box', box: box(0, 0, posterWidth, 7), fill: palette.pink },
      write(title, [16, 39], size, palette.strong, { width }),
      write(summary, [16, 58], 11, palette.muted, { width: 246 }),
      logo
        ? { kind: 'picture', picture: logo, box: box(270, 12, 54, 54), fit: 'contain' }
        : write(t('shareSheet.brand'), [324, 40], 14, palette.gold, { align: 'right' }),
    ],
  }
}

const monthGrid: Section = ({ cells = [], weekLabels }, { palette, measure, long }, top) => {
  if (!long) return nothing
  const write = textWriter(measure)
  const height = 30 + 36 * Math.max(1, Math.ceil(cells.length / 7))
  const column = 292 / 7
  const centerOf = (index: number) => 24 + column * ((index % 7) + 0.5)
  const labels = weekLabels?.length === 7 ? weekLabels : t('shareSheet.weekLabels').split(',')

  const days = cells.flatMap((cell, index): Shape[] => {
    if (!cell) return []
    const { d, lunar = '', isToday } = cell
    const [x, y] = [centerOf(index), top + 27 + 36 * Math.floor(index / 7)]
    const dots = cell.dots?.slice(0, 2) ?? []
    return [
      {
        kind: 'box',
        box: box(x - column / 2 + 2, y, column - 4, 31),
        radius: 7,
        fill: isToday ? palette.pink : palette.cell,
      },
      write(String(d), [x, y + 14], 12, isToday ? '#fffdf6' : palette.strong, centered),
      write(
        firstCharacters(lunar, 3),
        [x, y + 24],
        8,
        isToday ? 'rgba(255,253,246,.9)' : palette.muted,
        centered,
      ),
      ...dots.map((color, n): Shape => ({
        kind: 'circle',
        center: [x + 6 * (n - (dots.length - 1) / 2), y + 28],
        radius: 1.5,
        fill: isToday ? '#fffdf6' : color,
      })),
    ]
  })
  return {
    height: height + 12,
    shapes: [
      { kind: 'box', box: box(16, top, 308, height), radius: 14, fill: palette.card },
      ...labels.map((label, n) =>
        write(label, [centerOf(n), top + 19], 10, n % 6 ? palette.muted : palette.pink, centered),
      ),
      ...days,
    ],
  }
}

const statCards: Section = ({ stats }, { palette, measure }, top) => {
  const write = textWriter(measure)
  const width = 292 / 3
  const cards = [
    [stats?.memories, t('shareSheet.statMemories'), palette.pinkSoft, palette.pink, palette.muted],
    [stats?.dolls, t('shareSheet.statDolls'), palette.card, palette.gold, palette.muted],
    [stats?.milestones, t('shareSheet.statMilestones'), palette.greenSoft, palette.green, palette.greenMuted],
  ] as const
  return {
    height: 74,
    shapes: cards.flatMap(([count = 0, label, fill, color, labelColor], index): Shape[] => {
      const x = 16 + index * (width + 8)
      return [
        { kind: 'box', box: box(x, top, width, 62), radius: 12, fill },
        write(String(count), [x + width / 2, top + 30], 20, color, centered),
        write(label, [x + width / 2, top + 49], 9, labelColor, { ...centered, width: width - 8 }),
      ]
    }),
  }
}

const dollRows: Section = ({ dolls = [] }, { palette, measure, long }, top) => {
  if (!long || !dolls.length) return nothing
  const write = textWriter(measure)
  const shown = dolls.slice(0, 6)
  const rows = shown.flatMap(({ name, mood = '', color, memories: count = 0 }, index): Shape[] => {
    const y = top + 28 + 40 * index
    return [
      { kind: 'box', box: box(16, y, 308, 34), radius: 10, fill: palette.card },
      { kind: 'circle', center: [30, y + 17], radius: 4, fill: color || palette.muted },
      write(firstCharacters(name || t('shareSheet.dollFallback'), 10), [42, y + 15], 12, palette.strong),
      write(firstCharacters(mood, 6), [42, y + 27], 10, color || palette.muted),
      write(t('shareSheet.memoryCount', { count }), [312, y + 21], 10, palette.muted, {
        align: 'right',
        width: 96,
      }),
    ]
  })
  return {
    height: 28 + 40 * shown.length + 12,
    shapes: [write(t('shareSheet.dollsTitle'), [20, top + 18], 15, palette.strong, { width: 300 }), ...rows],
  }
}

const milestoneCards: Section = ({ milestones = [] }, { palette, measure, long }, top) => {
  if (!milestones.length) return nothing
  const write = textWriter(measure)
  const fitted = { width: 284 }
  const shapes = [write(t('shareSheet.milestonesTitle'), [20, top + 17], 11, palette.pink, { width: 300 })]
  let y = top + 30
  for (const { date, doll, title, content } of milestones.slice(long ? -6 : -1)) {
    const height = content ? 68 : 54
    shapes.push(
      { kind: 'box', box: box(16, y, 308, height), radius: 10, fill: palette.pinkSoft },
      { kind: 'box', box: box(16, y + 7, 3, height - 14), radius: [1, 0, 0, 1], fill: palette.pink },
      write([date, doll].filter(Boolean).join(' · '), [28, y + 16], 9, palette.pink, fitted),
      write(title || t('shareSheet.milestoneFallback'), [28, y + 34], 12, palette.strong, fitted),
      write(content ?? '', [28, y + 51], 9, palette.muted, fitted),
    )
    y += height + 8
  }
  return { height: y + 6 - top, shapes }
}

const closing: Section = ({ month = '' }, context, top) => ({
  height: 88,
  shapes: [
    { kind: 'line', from: [16, top], to: [324, top], stroke: context.palette.line },
    ...footer(
      context,
      top + 12,
      t('shareSheet.wacalFooterMain', { name: context.owner, month }),
      t('shareSheet.wacalPrivacy'),
    ),
  ],
})

export function layOutWacalPoster(data: WacalPosterData, context: PosterContext): Drawing {
  const shapes: Shape[] = []
  let height = 0
  for (const layOut of [heading, monthGrid, statCards, dollRows, milestoneCards, closing]) {
    const section = layOut(data, context, height)
    shapes.push(...section.shapes)
    height += section.height
  }
  const paper: Shape = { kind: 'box', box: box(0, 0, posterWidth, height), fill: context.palette.bg }
  return { width: posterWidth, height, shapes: [paper, ...shapes] }
}
