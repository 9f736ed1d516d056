/*
 * Computes the share card as a list of shapes on a canvas 750 wide, without painting anything
 * itself. The conversation is laid out first, because its lower edge decides where the divider and
 * the foot go and how tall the card becomes. Text widths come from the measure function passed in,
 * and pictures from a map that may still be incomplete.
 */
import { qrShape } from '@/features/share/poster-qr'
import { t } from '@/texts'
import {
  box,
  fitText,
  textLine,
  wrapText,
  type Drawing,
  type MeasureText,
  type Picture,
  type Shape,
} from '@/utils/drawing'
import type { Card, Speaker } from './card'

/**
 * Also the key under which the head looks up the logo, so it has to be loaded into the map under
 * this very path.
 */
export const logoUrl = '/static/brand/logo-horizontal.png'

/** By URL or object path; one that is missing is left out of the card. */
export type Pictures = Map<string, Picture | undefined>

/**
 * The edges of the content, 602 apart; a bubble may take 0.78 of that, 469.56.
 */
const [left, right] = [74, 676]
const maxBubbleWidth = 0.78 * (right - left)

const colors = {
  background: '#efe7d6',
  card: '#fffdf8',
  strip: ['#e8945a', '#d3a24f'],
  text: '#3c342a',
  muted: '#a08a6c',
  userBubble: '#e3c785',
  userText: '#5a4823',
  dollBubble: '#f4ecdb',
  divider: '#eee3cd',
  avatar: '#e3d0aa',
  initial: '#a07e47',
  qrFrame: '#d8caae',
  qrText: '#746857',
}

function avatar(
  { name, avatar: source }: Speaker,
  pictures: Pictures,
  x: number,
  y: number,
  size: number,
): Shape[] {
  // Shared by the disc and the picture, so both have the same outline.
  const circle = { box: box(x, y, size, size), radius: size / 2 }
  const picture = pictures.get(source)
  // Destructuring takes a whole code point, so an emoji at the start of a name is not cut in half.
  const [initial = ''] = name.trim()
  // The disc comes first and serves as the ground for the initial when there is no picture.
  return [
    { kind: 'box', ...circle, fill: colors.avatar },
    picture
      ? { kind: 'picture', ...circle, picture }
      : textLine(
          initial,
          [x + size / 2, y + 0.65 * size],
          Math.round(0.42 * size),
          colors.initial,
          'alphabetic',
          'center',
        ),
  ]
}

function head(card: Card, pictures: Pictures, measure: MeasureText): Shape[] {
  // Each further avatar moves the text by 22. Four avatars give 74 + 84 + 66 + 20 = 244; none
  // leaves the same space as one.
  const x = left + 84 + 22 * Math.max(0, card.headAvatars.length - 1) + 20
  // The logo starts at 504, so the text is cut to end 16 before it.
  const line = (text: string, y: number, size: number, color: string) =>
    textLine(fitText(text, 504 - x - 16, { size }, measure), [x, y], size, color)
  // Later avatars cover earlier ones. The circle behind each has a radius of 45 against 42, which
  // leaves a rim of 3 in the card's colour between them.
  return [
    ...card.headAvatars.flatMap((speaker, index): Shape[] => [
      { kind: 'circle', center: [left + 22 * index + 42, 130], radius: 45, fill: colors.card },
      ...avatar(speaker, pictures, left + 22 * index, 88, 84),
    ]),
    line(card.headTitle, 124, 36, colors.text),
    line(card.headSubText, 158, 24, colors.muted),
    { kind: 'picture', picture: pictures.get(logoUrl), box: box(504, 100, 172, 60), fit: 'contain' },
  ]
}

function conversation(card: Card, pictures: Pictures, measure: MeasureText) {
  const font = { size: 28 }
  const shapes: Shape[] = []
  let y = 202
  for (const bubble of card.bubbles) {
    const { isMine, name } = bubble
    // Leaves a padding of 24 on both sides.
    const lines = wrapText(bubble.text, maxBubbleWidth - 48, font, measure)
    // A line may be up to 421.56 wide, which with 52 added would exceed the maximum, hence the
    // cap.
    const width = Math.min(maxBubbleWidth, Math.max(...lines.map(line => measure(line, font))) + 52)
    const height = 40 * lines.length + 40
    // Own bubbles end at the right edge. The others start at 144, after the avatar of 56 and a gap
    // of 14.
    const x = isMine ? right - width : 144
    if (!isMine && name) {
      shapes.push(textLine(fitText(name, right - x, { size: 22 }, measure), [x, y + 22], 22, colors.muted))
      // Moves down before the avatar and the bubble are placed, so both start level below the
      // name.
      y += 30
    }
    if (!isMine) shapes.push(...avatar(bubble, pictures, left, y, 56))
    shapes.push(
      {
        kind: 'box',
        box: box(x, y, width, height),
        radius: isMine ? [20, 6, 20, 20] : [6, 20, 20, 20],
        fill: isMine ? colors.userBubble : colors.dollBubble,
      },
      ...lines.map((line, index) =>
        textLine(line, [x + 24, y + 42.4 + 40 * index], font.size, isMine ? colors.userText : colors.text),
      ),
    )
    y += height + 20
  }
  // Takes off the gap after the last bubble. Without bubbles this gives 182.
  return { shapes, bottom: y - 20 }
}

/**
 * The notice follows the real number of invitation lines. With two lines of each, the last
 * baseline is at top + 149, within the 166 that layoutCard reserves.
 */
function foot(card: Card, link: string, top: number, measure: MeasureText): Shape[] {
  const invitation = wrapText(card.continueScanText, 446, { size: 28 }, measure, 2)
  const notice = wrapText(t('chat.shareFooter'), 446, { size: 22 }, measure, 2)
  // Sits 10 inside the white square of 132.
  const code = box(554, top + 10, 112, 112)
  const placeholder: Shape[] = [
    { kind: 'box', box: code, radius: 10, stroke: colors.qrFrame },
    textLine(t('chat.shareQrPlaceholder'), [610, top + 73], 20, colors.qrText, 'alphabetic', 'center'),
  ]
  return [
    { kind: 'box', box: box(544, top, 132, 132), radius: 10, fill: '#ffffff' },
    ...(link ? [qrShape({ link }, code)] : placeholder),
    ...invitation.map((line, index) => textLine(line, [left, top + 30 + 39 * index], 28, colors.text)),
    ...notice.map((line, index) =>
      textLine(line, [left, top + 40 + 39 * invitation.length + 31 * index], 22, colors.muted),
    ),
  ]
}

/** Without a link, a placeholder stands in for the QR code. */
export function layoutCard(card: Card, link: string, pictures: Pictures, measure: MeasureText): Drawing {
  const messages = conversation(card, pictures, measure)
  // For a single bubble of one line the conversation ends at 282, so the divider is at 312, the
  // foot at 343 and the height is 549.
  const divider = messages.bottom + 30
  const footTop = divider + 31
  const height = footTop + 166 + 40
  const sheet = { box: box(40, 40, 670, height - 80), radius: 28 }
  // A plain rectangle; the clip with the sheet's outline gives it the rounded upper corners.
  const strip: Shape = {
    kind: 'box',
    box: box(40, 40, 670, 12),
    fill: { from: [40, 0], to: [710, 0], colors: colors.strip },
  }
  // Shapes are listed from back to front, so the background and the sheet must stay ahead of the
  // content.
  return {
    width: 750,
    height,
    shapes: [
      { kind: 'box', box: box(0, 0, 750, height), fill: colors.background },
      { kind: 'box', ...sheet, fill: colors.card },
      { kind: 'clip', ...sheet, shapes: [strip] },
      ...head(card, pictures, measure),
      ...messages.shapes,
      { kind: 'line', from: [left, divider], to: [right, divider], stroke: colors.divider },
      ...foot(card, link, footTop, measure),
    ],
  }
}
