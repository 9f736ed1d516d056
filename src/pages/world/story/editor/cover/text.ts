import { box, wrapText, type Box, type Font, type MeasureText, type Shape } from '@/utils/drawing'
import { withAlpha } from '@/utils/format/color'
import { centerX, dot, rule } from './ornaments'
import type { CoverLayout, CoverTemplate } from './templates'

export interface CoverTexts {
  title: string
  subtitle: string
}

interface Placement {
  align: 'left' | 'center'
  title: Box
  subtitle: Box
  titleSize: number
  subtitleSize: number
}

const placement = (
  align: Placement['align'],
  title: Box,
  subtitle: Box,
  titleSize = 24,
  subtitleSize = 13,
): Placement => ({ align, title, subtitle, titleSize, subtitleSize })

const centered = placement('center', box(45, 124, 215, 98), box(48, 235, 209, 162))
const scenic = placement('center', box(34, 43, 237, 95), box(40, 213, 225, 155), 25)
const framed = placement('center', box(51, 131, 203, 93), box(50, 240, 205, 155), 23)
const loveLetter = placement('left', box(46, 105, 213, 88), box(46, 219, 213, 163), 24, 12.5)
const placements: Partial<Record<CoverLayout, Placement>> = {
  book: placement('left', box(39, 50, 227, 88), box(39, 165, 227, 236), 24, 12.5),
  foreword: placement('left', box(32, 59, 241, 104), box(32, 197, 241, 199)),
  journal: placement('left', box(35, 78, 235, 102), box(35, 205, 235, 193)),
  sky: scenic,
  forest: scenic,
  sunset: scenic,
  sea: scenic,
  classic: framed,
  invitation: framed,
}

const minSize = 7
/** Words that are worth a smaller size to stay whole. A longer run of letters is split instead. */
const word = /[\p{sc=Latin}\p{sc=Cyrillic}]{1,24}[,.!?]?/gu

/** Wraps the text at the largest size, from the font's own down, at which it fits; cuts it when none does. */
export function fitTextInBox(text: string, area: Box, largest: Font, measure: MeasureText) {
  const words = text.match(word) ?? []
  for (let size = largest.size; size >= minSize; size -= 0.5) {
    const font = { ...largest, size }
    if (words.some(word => measure(word, font) > area.width)) continue
    const lineHeight = size * (font.bold ? 1.45 : 1.8)
    // Wrapping is slow; a long text rules most sizes out by its total width.
    if ((measure(text.replace(/\s/g, ''), font) / area.width) * lineHeight > area.height) continue
    const lines = wrapText(text, area.width, font, measure)
    if (lines.length * lineHeight <= area.height) return { lines, font, lineHeight }
  }
  const font = { ...largest, size: minSize }
  const lineHeight = minSize * 1.8
  return {
    lines: wrapText(text, area.width, font, measure, Math.floor(area.height / lineHeight)),
    font,
    lineHeight,
  }
}

function divider({ title, subtitle }: Placement, ink: string): Shape[] {
  const y = (title.y + title.height + subtitle.y) / 2
  const faint = withAlpha(ink, 0.4)
  return [rule(132, 147, y, faint), rule(158, 173, y, faint), dot([centerX, y], 1.1, withAlpha(ink, 0.5))]
}

export function textShapes(
  { id, family, layout, ink }: CoverTemplate,
  texts: CoverTexts,
  measure: MeasureText,
): Shape[] {
  const place = id === 'loveletter' ? loveLetter : (placements[layout] ?? centered)
  const { align } = place

  function block(text: string, area: Box, largest: Font): Shape[] {
    const { lines, font, lineHeight } = fitTextInBox(text, area, largest, measure)
    const x = align === 'center' ? area.x + area.width / 2 : area.x
    const top = area.y + (area.height - lines.length * lineHeight) / 2
    const style = { font, fill: ink, align, baseline: 'top' } as const
    return lines.map((text, index) => ({ kind: 'text', text, at: [x, top + index * lineHeight], ...style }))
  }

  return [
    ...block(texts.title, place.title, { size: place.titleSize, bold: true, serif: family !== 'landscape' }),
    ...block(texts.subtitle, place.subtitle, { size: place.subtitleSize, serif: true }),
    ...(align === 'center' ? divider(place, ink) : []),
  ]
}
