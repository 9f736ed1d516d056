import { formatMonthDay } from '@/features/growth/engrams'
import { t } from '@/texts'
import {
  box,
  fitText,
  textLine,
  wrapText,
  type Drawing,
  type MeasureText,
  type Picture,
  type Point,
  type Shape,
} from '@/utils/drawing'
import { linkPath, starColors, starDustTable, starPath, type FlatStar } from '../flat/star-map'

export interface GrowthCard {
  dollName: string
  date: string
  text: string
  /** The galaxy as it was on screen. Without it the flat stars are drawn. */
  capture?: Picture
  stars: FlatStar[]
  focusedIndex: number
}

type Context = CanvasRenderingContext2D
type Stops = [stop: number, color: string][]

const width = 750
const stage = box(88, 158, 574, 760)
/** The part of the stage below the subtitle. */
const captureArea = box(88, 192, 574, 726)
const textTop = 944
const lineHeight = 44

const colors = {
  background: '#16122e',
  frame: '#e3dbcb',
  sky: [
    [0, '#2e2952'],
    [0.46, '#241f44'],
    [1, '#1c1838'],
  ] as Stops,
  title: '#f6eedb',
  subtitle: '#a79fc6',
  textBlock: 'rgba(255,255,255,0.05)',
  textOutline: 'rgba(255,255,255,0.13)',
  star: '#f0c48f',
  date: '#e9cf9e',
  text: '#ede7f8',
  brand: '#c9b98f',
}

const stagePoint = (x: number, y: number): Point => [
  stage.x + (x / 100) * stage.width,
  stage.y + (y / 100) * stage.height,
]
const custom = (paint: (context: Context) => void): Shape => ({ kind: 'custom', paint })

function withStops(gradient: CanvasGradient, stops: Stops) {
  for (const [stop, color] of stops) gradient.addColorStop(stop, color)
  return gradient
}

const radial = (context: Context, center: Point, radius: number, stops: Stops) =>
  withStops(context.createRadialGradient(...center, 0, ...center, radius), stops)

function starShapes(star: FlatStar, isFocused: boolean, measure: MeasureText): Shape[] {
  const center = stagePoint(star.x, star.y)
  const radius = 0.46 * star.core
  const shape = custom(context => {
    context.fillStyle = radial(context, center, star.glow / 2, [
      [0, 'rgba(255,224,186,0.5)'],
      [1, 'rgba(255,200,170,0)'],
    ])
    context.fillRect(center[0] - star.glow / 2, center[1] - star.glow / 2, star.glow, star.glow)
    context.fillStyle = radial(context, center, radius, starColors)
    context.fill(new Path2D(starPath(center, radius)))
  })
  if (!isFocused || !star.label) return [shape]
  const [x, top] = [center[0], center[1] + radius + 16]
  const pillWidth = measure(star.label, { size: 22 }) + 36
  return [
    shape,
    {
      kind: 'box',
      box: box(x - pillWidth / 2, top, pillWidth, 40),
      radius: 13,
      fill: { from: [0, top], to: [0, top + 40], colors: ['#FFE9BE', '#F4CE8C'] },
    },
    textLine(star.label, [x, top + 27], 22, '#3A2E14', 'alphabetic', 'center'),
  ]
}

function starField({ stars, focusedIndex }: GrowthCard, measure: MeasureText): Shape[] {
  const [x, y] = stagePoint(58, 6)
  return [
    ...starDustTable.map(([x, y, radius, opacity]): Shape => ({
      kind: 'circle',
      center: stagePoint(x, y),
      radius,
      fill: `rgba(240,232,255,${opacity})`,
    })),
    custom(context => {
      context.lineWidth = 2
      context.strokeStyle = withStops(context.createLinearGradient(x, y, x + 70, y + 34), [
        [0, 'rgba(255,240,220,0)'],
        [1, 'rgba(255,240,220,0.85)'],
      ])
      context.stroke(new Path2D(`M${x} ${y}l70 34`))
    }),
    { kind: 'path', path: linkPath(stars, stagePoint), stroke: 'rgba(240,222,190,0.3)', lineWidth: 1.4 },
    ...stars.flatMap((star, index) => starShapes(star, index === focusedIndex, measure)),
  ]
}

/** The card grows by one line's height with every line of its text. */
export function layoutGrowthCard(card: GrowthCard, measure: MeasureText): Drawing {
  const lines = wrapText(card.text, 528, { size: 28 }, measure)
  const textBlock = box(stage.x, textTop, stage.width, 76 + lineHeight * lines.length)
  const textBottom = textTop + textBlock.height
  const panel = box(54, 54, 642, textBottom + 12)
  const height = textBottom + 154
  /** A long translation is set smaller. */
  const heading = (text: string, y: number, size: number, color: string) =>
    textLine(text, [stage.x, y], size * Math.min(1, stage.width / measure(text, { size })), color)
  const brand = `${t('growth.shareBrand')} · `
  const suffix = t('growth.shareBrandSuffix')
  const dollName = fitText(
    card.dollName,
    stage.width - measure(brand + suffix, { size: 24 }),
    { size: 24 },
    measure,
  )

  const sky: Shape[] = [
    custom(context => {
      const gradient = context.createLinearGradient(0, panel.y, 0, panel.y + panel.height)
      context.fillStyle = withStops(gradient, colors.sky)
      context.fillRect(panel.x, panel.y, panel.width, panel.height)
    }),
    ...(card.capture
      ? [{ kind: 'picture' as const, picture: card.capture, box: captureArea, radius: 16 }]
      : starField(card, measure)),
    heading(t('growth.starTitle'), 118, 38, colors.title),
    heading(t('growth.starShareSub'), 168, 20, colors.subtitle),
  ]
  return {
    width,
    height,
    shapes: [
      { kind: 'box', box: box(0, 0, width, height), fill: colors.background },
      { kind: 'box', box: box(34, 34, 682, panel.height + 54), radius: 30, fill: colors.frame },
      { kind: 'clip', box: panel, radius: 22, shapes: sky },
      { kind: 'box', box: textBlock, radius: 16, fill: colors.textBlock, stroke: colors.textOutline },
      { kind: 'path', path: starPath([114, 976], 12), fill: colors.star },
      textLine(formatMonthDay(card.date), [134, 984], 26, colors.date),
      ...lines.map((line, index) => textLine(line, [106, 1018 + lineHeight * index], 28, colors.text)),
      textLine(
        brand + dollName + suffix,
        [width / 2, textBottom + 52],
        24,
        colors.brand,
        'alphabetic',
        'center',
      ),
    ],
  }
}
