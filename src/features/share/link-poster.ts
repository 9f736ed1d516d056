import {
  box,
  exportDrawing,
  fitText,
  loadPicture,
  measureText,
  type Drawing,
  type MeasureText,
  type Picture,
  type Shape,
} from '@/utils/drawing'
import type { Theme } from '@/utils/app/theme'
import { qrMatrix } from '@/utils/media/qr'
import { paletteOf } from './poster-palette'

export interface LinkPoster {
  theme: Theme
  url: string
  cover: string
  brand: string
  name: string
  summary: string
  scan: string
  tip: string
}

function layoutLinkPoster(
  poster: LinkPoster,
  { cover, logo }: { cover?: Picture; logo?: Picture },
  measure: MeasureText,
): Drawing {
  const palette = paletteOf(poster.theme)
  const coverArea = { box: box(16, 68, 308, 220), radius: 14 }
  const line = (
    text: string,
    y: number,
    maxWidth: number,
    size: number,
    fill: string,
    serif = false,
  ): Shape => {
    const font = { size, serif, bold: serif }
    return { kind: 'text', text: fitText(text, maxWidth, font, measure), at: [16, y], font, fill }
  }
  return {
    width: 340,
    height: 452,
    shapes: [
      { kind: 'box', box: box(0, 0, 340, 452), fill: palette.bg },
      { kind: 'box', box: box(0, 0, 340, 6), fill: palette.gold },
      { kind: 'picture', picture: logo, box: box(14, 20, 36, 36), fit: 'contain' },
      {
        kind: 'text',
        text: poster.brand,
        at: [logo ? 55 : 16, 44],
        font: { size: 16, serif: true },
        fill: palette.gold,
      },
      cover
        ? { kind: 'picture', picture: cover, ...coverArea }
        : { kind: 'stripes', background: palette.stripeB, stripe: palette.stripeA, ...coverArea },
      line(poster.name, 322, 308, 20, palette.strong, true),
      line(poster.summary, 346, 308, 12, palette.muted),
      { kind: 'line', from: [16, 364], to: [324, 364], stroke: palette.line },
      { kind: 'box', box: box(256, 374, 72, 72), radius: 8, fill: '#ffffff' },
      { kind: 'qr', matrix: qrMatrix(poster.url), box: box(260, 378, 64, 64) },
      line(poster.scan, 402, 232, 13, palette.strong),
      line(poster.tip, 422, 232, 10, palette.muted),
    ],
  }
}

export async function buildPoster(poster: LinkPoster) {
  const [cover, logo] = await Promise.all([
    loadPicture(poster.cover),
    loadPicture('/static/brand/logo-share.png'),
  ])
  const drawing = layoutLinkPoster(poster, { cover, logo }, measureText)
  return {
    file: await exportDrawing(drawing, { name: 'quenvale-share', scale: 3 }),
    isComplete: !poster.cover || !!cover,
  }
}

/** The small picture on a link's card in another app; the app's own doll stands in for a missing cover. */
export async function prepareThumb(cover: string): Promise<File | undefined> {
  const picture = (await loadPicture(cover)) ?? (await loadPicture('/static/home/avatar.png'))
  if (!picture) return
  const area = box(0, 0, 120, (120 * picture.height) / picture.width || 120)
  const shapes: Shape[] = [
    { kind: 'box', box: area, fill: paletteOf('day').bg },
    { kind: 'picture', picture, box: area },
  ]
  return exportDrawing({ ...area, shapes }, { name: 'share_thumb', jpegQuality: 0.4 }).catch(() => undefined)
}
