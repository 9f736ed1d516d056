/*
 * Lays out and draws the picture that is shared for a doll: cover, intro, chat and a panel with
 * the QR code. `drawCard` loads the pictures, has `layoutFosterCard` turn the card into a list of
 * shapes, and exports that list as an image file. The layout itself loads nothing. Its inner
 * functions share the list of shapes and the running height `y`, so the order in which they are
 * called is the order down the page.
 */
import { nameInitial, type FosterMessage } from '@/features/foster/foster'
import { loadPosterQr, qrShape, type PosterQr } from '@/features/share/poster-qr'
import { t } from '@/texts'
import type { Theme } from '@/utils/app/theme'
import {
  box,
  exportDrawing,
  fittingScale,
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

export interface FosterCard {
  theme: Theme
  name: string
  tags: string[]
  /** An empty intro and an empty list of messages leave their sections out. */
  intro: string
  messages: FosterMessage[]
  link: string
  /** Picture URLs. */
  coverUrl: string
  qrUrl: string
}

/**
 * Both themes need the same keys, because the layout reads its colours from whichever one the card
 * names.
 */
const palettes = {
  day: {
    background: '#efe7d6',
    placeholder: '#fffdf8',
    shade: 'rgba(30,22,10,0.82)',
    text: '#3c342a',
    sub: '#8c8071',
    gold: '#a07e47',
    onGold: '#ffffff',
    dollBubble: '#f4ecdb',
    dollText: '#3c342a',
    userBubble: '#e3c785',
    userText: '#2f2a22',
    panel: '#f7efdf',
  },
  night: {
    background: '#141a2c',
    placeholder: '#1b2135',
    shade: 'rgba(16,21,41,0.95)',
    text: '#ede8de',
    sub: '#9da3b4',
    gold: '#ddba85',
    onGold: '#1a1c24',
    dollBubble: '#333c5c',
    dollText: '#e4dfd4',
    userBubble: '#b78a4e',
    userText: '#ffffff',
    panel: 'rgba(201,162,106,0.1)',
  },
}
/** The cover's shade is dark in both themes. */
const goldOnCover = palettes.night.gold

const width = 750
/**
 * Twice this margin and `textWidth` add up to the width: 46 + 658 + 46 = 750.
 */
const margin = 46
const textWidth = 658
const bubbleTextWidth = 452.08

/**
 * Covers 604 to 720 across and 848 to 964 down, which is inside the cover's shaded foot.
 */
const logoWithShadow = (logo: Picture): Shape => ({
  kind: 'custom',
  paint(context) {
    Object.assign(context, { shadowOffsetY: 2, shadowBlur: 8, shadowColor: 'rgba(20,14,4,0.45)' })
    context.drawImage(logo, 604, 848, 116, 116)
  },
})

/**
 * `measure` is passed in, so sizes can be worked out without a canvas.
 */
export function layoutFosterCard(
  card: Omit<FosterCard, 'link' | 'coverUrl' | 'qrUrl'>,
  { cover, logo, qr }: { cover?: Picture; logo?: Picture; qr: PosterQr },
  measure: MeasureText,
): Drawing {
  const palette = palettes[card.theme]
  const fit = (text: string, maxWidth: number, size: number) => fitText(text, maxWidth, { size }, measure)
  const shapes: Shape[] = []
  /** The top of what is added next, below the cover. */
  let y = 1030

  function addCover() {
    const area = box(0, 0, width, 1000)
    // The gradient's points are positions on the card, not within the box, so they must move
    // together with the box from 740 to 1000 that it fills.
    const shade = {
      from: [0, 740] as Point,
      to: [0, 1000] as Point,
      colors: ['rgba(16,21,41,0)', palette.shade],
    }
    // Later shapes lie over earlier ones. The placeholder comes first and shows when there is no
    // cover picture, and the texts follow the shade.
    shapes.push(
      { kind: 'box', box: area, fill: palette.placeholder },
      { kind: 'picture', picture: cover, box: area },
      ...(logo ? [logoWithShadow(logo)] : []),
      { kind: 'box', box: box(0, 740, width, 260), fill: shade },
      textLine(fit(t('foster.adoptCard'), textWidth, 20), [margin, 868], 20, goldOnCover),
      textLine(fit(card.name, textWidth, 50), [margin, 922], 50, '#ffffff'),
    )
    let x = margin
    for (const tag of card.tags) {
      // The 28 is 14 of padding on either side. A tag that measures 44 gets a pill of 72, and the
      // next pill starts at 46 + 72 + 12 = 130.
      const pill = box(x, 948, measure(tag, { size: 22 }) + 28, 40)
      shapes.push(
        { kind: 'box', box: pill, radius: 20, fill: 'rgba(201,162,106,0.22)' },
        textLine(tag, [x + 14, 975], 22, goldOnCover),
      )
      x += pill.width + 12
    }
  }

  function addHead(title: string) {
    shapes.push(
      { kind: 'box', box: box(margin, y + 2, 6, 26), radius: 3, fill: palette.gold },
      textLine(fit(title, 640, 28), [64, y + 24], 28, palette.text),
    )
    y += 40
  }

  // Takes 40 for the heading, 40 for each line and 28 below, so three lines add 188.
  function addIntro() {
    addHead(t('foster.whoIsShe'))
    for (const line of wrapText(card.intro, textWidth, { size: 26 }, measure)) {
      shapes.push(textLine(line, [margin, y + 26], 26, palette.sub))
      y += 40
    }
    y += 28
  }

  // The circle's centre is 26 from its edges, hence 72 across for the initial that replaces a
  // missing cover.
  function addAvatar(top: number) {
    const circle = { box: box(margin, top, 52, 52), radius: 26 }
    if (cover) shapes.push({ kind: 'picture', picture: cover, ...circle })
    else
      shapes.push(
        { kind: 'box', ...circle, fill: palette.gold },
        textLine(nameInitial(card.name), [72, top + 26], 24, palette.onGold, 'middle', 'center'),
      )
  }

  function addBubble(message: FosterMessage) {
    const isMine = message.role === 'me'
    const lines = wrapText(message.text, bubbleTextWidth, { size: 25 }, measure)
    // The bubble is as wide as its longest line, up to the limit, plus 24 of padding on either
    // side.
    const bubbleWidth =
      Math.min(bubbleTextWidth, Math.max(...lines.map(line => measure(line, { size: 25 })))) + 48
    const [fill, textFill] = isMine
      ? [palette.userBubble, palette.userText]
      : [palette.dollBubble, palette.dollText]
    // The user's bubbles end at 704, the right edge of the text area; the doll's start at 114,
    // which leaves 16 beside the avatar. One line gives a height of 72, and each further line adds
    // 36.
    const bubble = box(isMine ? 704 - bubbleWidth : 114, y, bubbleWidth, 36 * lines.length + 36)
    shapes.push(
      { kind: 'box', box: bubble, radius: 16, fill },
      ...lines.map((line, k) => textLine(line, [bubble.x + 24, y + 36 + 36 * k], 25, textFill, 'middle')),
    )
    // Lines the avatar up with the bubble's lower edge. The lowest bubble is 72 high, so the 52
    // always fit beside it.
    if (!isMine) addAvatar(y + bubble.height - 52)
    y += bubble.height + 18
  }

  function addChat() {
    addHead(t('foster.chatSection'))
    card.messages.forEach(addBubble)
    y += 10
  }

  // The white square leaves 8 around the code on every side. The panel takes 184, with 40 below
  // it.
  function addQrPanel() {
    const lines = wrapText(t('foster.qrSub'), 438, { size: 22 }, measure, 3)
    shapes.push(
      { kind: 'box', box: box(margin, y, textWidth, 184), radius: 20, fill: palette.panel },
      { kind: 'box', box: box(64, y + 18, 148, 148), radius: 12, fill: '#ffffff' },
      qrShape(qr, box(72, y + 26, 132, 132)),
      textLine(fit(t('foster.qrTitle'), 438, 28), [238, y + 66], 28, palette.text),
      ...lines.map((line, k) => textLine(line, [238, y + 104 + 32 * k], 22, palette.sub)),
    )
    y += 224
  }

  addCover()
  if (card.intro) addIntro()
  if (card.messages.length) addChat()
  addQrPanel()
  // Known only after the last section has moved `y`, which is why the background is put in front
  // of the other shapes at the end. With no intro and no messages it is 1030 + 224 + 46 = 1300.
  const height = y + margin
  return {
    width,
    height,
    shapes: [{ kind: 'box', box: box(0, 0, width, height), fill: palette.background }, ...shapes],
  }
}

export async function drawCard(card: FosterCard) {
  const [cover, logo, qr] = await Promise.all([
    loadPicture(card.coverUrl),
    loadPicture('/static/brand/logo-share.png'),
    loadPosterQr(card.link, card.qrUrl),
  ])
  const drawing = layoutFosterCard(card, { cover, logo, qr }, measureText)
  // A scale of 2 is the aim, and a very tall card gets less. Only a cover that was asked for and
  // did not load makes the card incomplete; a missing logo does not.
  return {
    file: await exportDrawing(drawing, { name: 'quenvale-foster', scale: fittingScale(drawing, 2) }),
    isComplete: !card.coverUrl || !!cover,
  }
}
