import {
  box,
  exportDrawing,
  fitText,
  loadPicture,
  measureText,
  palette,
  type Drawing,
  type MeasureText,
  type Picture,
  type Shape,
} from '@/utils/drawing'
import type { Theme } from '@/utils/app/theme'
import { qrMatrix } from '@/utils/media/qr'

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
  const colors = palette[poster.theme]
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
      { kind: 'box', box: box(0, 0, 340, 452), fill: colors.surface },
      { kind: 'box', box: box(0, 0, 340, 6), fill: colors.gold },
      { kind: 'picture', picture: logo, box: box(14, 20, 36, 36), fit: 'contain' },
      {
        kind: 'text',
        text: poster.brand,
        at: [logo ? 55 : 16, 44],
        font: { size: 16, serif: true },
        fill: colors.gold,
      },
      cover
        ? { kind: 'picture', picture: cover, ...coverArea }
        : { kind: 'stripes', background: colors.line, stripe: colors.goldWash, ...coverArea },
      line(poster.name, 322, 308, 20, colors.ink, true),
      line(poster.summary, 346, 308, 12, colors.ink3),
      { kind: 'line', from: [16, 364], to: [324, 364], stroke: colors.line },
      { kind: 'box', box: box(256, 374, 72, 72), radius: 8, fill: '#ffffff' },
      { kind: 'qr', matrix: qrMatrix(poster.url), box: box(260, 378, 64, 64) },
      line(poster.scan, 402, 232, 13, colors.ink),
      line(poster.tip, 422, 232, 10, colors.ink3),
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
    { kind: 'box', box: area, fill: palette.day.surface },
    { kind: 'picture', picture, box: area },
  ]
  return exportDrawing({ ...area, shapes }, { name: 'share_thumb', jpegQuality: 0.4 }).catch(() => undefined)
}
