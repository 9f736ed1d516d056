import type { InvitePromo } from '@/api/modules/invite'
import { loadPosterQr, qrShape, type PosterQr } from '@/features/share/poster-qr'
import {
  box,
  exportDrawing,
  fitText,
  loadPicture,
  measureText,
  textLine,
  wrapText,
  type Drawing,
  type MeasureText,
  type Picture,
  type Point,
  type Shape,
} from '@/utils/drawing'

const width = 600
const left = 44
const textWidth = 512

function layoutInvitePoster(
  promo: InvitePromo,
  { logo, qr }: { logo?: Picture; qr: PosterQr },
  measure: MeasureText,
): Drawing {
  const wrap = (text: string, maxWidth: number, size: number, maxLines?: number) =>
    wrapText(text, maxWidth, { size }, measure, maxLines)

  const logoBox = box(left, 48, 52, 52)
  const shapes: Shape[] = [
    { kind: 'box', box: logoBox, radius: 26, fill: '#ffffff' },
    { kind: 'picture', picture: logo, box: logoBox, radius: 26 },
    textLine(fitText(promo.brandName, 444, { size: 28 }, measure), [112, 74], 28, '#ffffff', 'middle'),
  ]

  let y = 134
  for (const line of [promo.titleLine1, promo.titleLine2]
    .filter(Boolean)
    .flatMap(title => wrap(title, textWidth, 42))) {
    shapes.push(textLine(line, [left, y + 42], 42, '#ffffff'))
    y += 56
  }
  y += 24

  const pill = fitText(promo.pill, textWidth - 48, { size: 26 }, measure)
  shapes.push(
    { kind: 'box', box: box(left, y, measure(pill, { size: 26 }) + 48, 56), radius: 12, fill: '#f6c79a' },
    textLine(pill, [68, y + 28], 26, '#8a4234', 'middle'),
  )
  y += 56 + 28

  for (const [index, bullet] of promo.bullets.entries()) {
    if (index) y += 12
    shapes.push(textLine('·', [left, y + 24], 24, '#e9bd60'))
    for (const line of wrap(bullet, 486, 24)) {
      shapes.push(textLine(line, [68, y + 24], 24, 'rgba(255,255,255,0.9)'))
      y += 36
    }
  }
  y += 40

  const scanTitle = wrap(promo.scanTitle, 328, 26, 2)
  const subTop = y + (scanTitle.length > 1 ? 108 : 88)
  shapes.push(
    { kind: 'box', box: box(left, y, 156, 156), radius: 14, fill: '#ffffff' },
    qrShape(qr, box(54, y + 10, 136, 136)),
    ...scanTitle.map((line, k) => textLine(line, [228, y + 42 + 32 * k], 26, '#f6c79a')),
    ...wrap(promo.scanSub, 328, 22, 2).map((line, k) =>
      textLine(line, [228, subTop + 28 * k], 22, 'rgba(255,255,255,0.8)'),
    ),
  )

  const height = y + 156 + 48
  return { width, height, shapes: [...background(height), ...shapes] }
}

function background(height: number): Shape[] {
  const fill = { from: [0, 0] as Point, to: [width, height] as Point, colors: ['#5a2e24', '#3c241e'] }
  const shapes: Shape[] = [{ kind: 'box', box: box(0, 0, width, height), fill }]
  for (let x = -height; x < width; x += 30)
    shapes.push({
      kind: 'line',
      from: [x, height],
      to: [x + height, 0],
      stroke: 'rgba(255,255,255,0.05)',
      lineWidth: 6,
    })
  return shapes
}

export async function drawInvitePoster(promo: InvitePromo, link: string, qrSource: string): Promise<File> {
  const [logo, qr] = await Promise.all([
    loadPicture('/static/brand/logo-round.png'),
    loadPosterQr(link, qrSource),
  ])
  if (!qr.picture && !link) throw new Error('the QR picture did not load')
  return exportDrawing(layoutInvitePoster(promo, { logo, qr }, measureText), {
    name: 'quenvale-invite',
    scale: 2,
  })
}
