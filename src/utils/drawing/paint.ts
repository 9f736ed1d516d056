import type { QrMatrix } from '@/utils/media/qr'
import { fitBox, type Box } from './geometry'
import type { Fill, Paint, RoundBox, Shape } from './shapes'
import type { Font, MeasureText } from './text'

type Context = CanvasRenderingContext2D

/** The families of the fonts used last. A worker, which cannot read the page's style, needs a copy. */
export const fontFamilies: Record<string, string> = {}

/** The font as a canvas takes it, in the app's own families. */
function cssFont({ size, bold, serif }: Font): string {
  const token = serif ? '--serif' : '--sans'
  if (globalThis.document)
    fontFamilies[token] = getComputedStyle(document.documentElement).getPropertyValue(token)
  return `${bold ? 600 : 400} ${size}px ${fontFamilies[token]}`
}

let measuring: Context | undefined

export const measureText: MeasureText = (text, font) => {
  measuring ??= document.createElement('canvas').getContext('2d')!
  measuring.font = cssFont(font)
  return measuring.measureText(text).width
}

/** Begins a path. The context's own `roundRect` is too new for the supported phones. */
function roundBoxPath(context: Context, { box: { x, y, width, height }, radius = 0 }: RoundBox) {
  const radii = typeof radius === 'number' ? [radius, radius, radius, radius] : radius
  const [topLeft, topRight, bottomRight, bottomLeft] = radii.map(r => Math.min(r, width / 2, height / 2))
  const [right, bottom] = [x + width, y + height]
  context.beginPath()
  context.moveTo(x + topLeft, y)
  context.arcTo(right, y, right, bottom, topRight)
  context.arcTo(right, bottom, x, bottom, bottomRight)
  context.arcTo(x, bottom, x, y, bottomLeft)
  context.arcTo(x, y, right, y, topLeft)
  context.closePath()
}

function clip(context: Context, area: RoundBox) {
  roundBoxPath(context, area)
  context.clip()
}

function fillStyle(context: Context, fill: Fill) {
  if (typeof fill === 'string') return fill
  const gradient = context.createLinearGradient(...fill.from, ...fill.to)
  fill.colors.forEach((color, index) => gradient.addColorStop(index / (fill.colors.length - 1), color))
  return gradient
}

function paintPath(context: Context, { fill, stroke, lineWidth = 1 }: Paint, path?: Path2D) {
  if (fill) {
    context.fillStyle = fillStyle(context, fill)
    if (path) context.fill(path)
    else context.fill()
  }
  if (stroke) {
    context.strokeStyle = stroke
    context.lineWidth = lineWidth
    if (path) context.stroke(path)
    else context.stroke()
  }
}

function stripesPath(context: Context, { x, y, width, height }: Box) {
  context.beginPath()
  for (let left = x - height; left < x + width; left += 14) {
    context.moveTo(left, y + height)
    context.lineTo(left + 7, y + height)
    context.lineTo(left + 7 + height, y)
    context.lineTo(left + height, y)
  }
}

function qrPath(context: Context, { size, data }: QrMatrix, { x, y, width }: Box) {
  const step = width / (size + 4)
  const side = step + 0.12 // neighbours overlap, so no seams show
  context.beginPath()
  for (let row = 0; row < size; row++)
    for (let column = 0; column < size; column++)
      if (data[row][column]) context.rect(x + (column + 2) * step, y + (row + 2) * step, side, side)
}

function paintShape(context: Context, shape: Shape) {
  switch (shape.kind) {
    case 'box':
      roundBoxPath(context, shape)
      return paintPath(context, shape)
    case 'circle':
      context.beginPath()
      context.arc(...shape.center, shape.radius, 0, 2 * Math.PI)
      return paintPath(context, shape)
    case 'line':
      context.beginPath()
      context.moveTo(...shape.from)
      context.lineTo(...shape.to)
      return paintPath(context, shape)
    case 'specks':
      for (const { box, color } of shape.specks) {
        context.fillStyle = color
        context.fillRect(box.x, box.y, box.width, box.height)
      }
      return
    case 'glow': {
      const {
        center: [x, y],
        radius,
      } = shape
      const gradient = context.createRadialGradient(x, y, 0, x, y, radius)
      for (const stop of shape.stops) gradient.addColorStop(...stop)
      context.fillStyle = gradient
      return context.fillRect(x - radius, y - radius, 2 * radius, 2 * radius)
    }
    case 'path':
      return paintPath(context, shape, new Path2D(shape.path))
    case 'group':
      context.translate(...shape.at)
      context.rotate(shape.angle ?? 0)
      if (shape.scale) context.scale(...shape.scale)
      return paintShapes(context, shape.shapes)
    case 'text':
      context.font = cssFont(shape.font)
      context.fillStyle = fillStyle(context, shape.fill)
      context.textAlign = shape.align ?? 'left'
      context.textBaseline = shape.baseline ?? 'alphabetic'
      return context.fillText(shape.text, ...shape.at)
    case 'picture': {
      if (!shape.picture) return
      const { x, y, width, height } = fitBox(shape.picture, shape.box, shape.fit ?? 'cover')
      clip(context, shape)
      return context.drawImage(shape.picture, x, y, width, height)
    }
    case 'stripes':
      clip(context, shape)
      paintPath(context, { fill: shape.background })
      stripesPath(context, shape.box)
      return paintPath(context, { fill: shape.stripe })
    case 'qr':
      if (!shape.matrix) return
      qrPath(context, shape.matrix, shape.box)
      return paintPath(context, { fill: '#111111' })
    case 'clip':
      clip(context, shape)
      return paintShapes(context, shape.shapes)
    case 'custom':
      return shape.paint(context)
  }
}

export function paintShapes(context: Context, shapes: Shape[]) {
  for (const shape of shapes) {
    context.save()
    paintShape(context, shape)
    context.restore()
  }
}
