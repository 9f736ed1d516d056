/*
 * Builds a story cover as a list of shapes, from back to front: background, family decoration,
 * grain, texts. One random sequence, seeded by the template id, feeds the decoration and then the
 * grain, so the same template gives the same picture.
 */
import { box, type Drawing, type MeasureText, type Shape } from '@/utils/drawing'
import { withAlpha } from '@/utils/format/color'
import { botanical } from './families/botanical'
import { celestial } from './families/celestial'
import { frame } from './families/frame'
import { landscape } from './families/landscape'
import { ornate } from './families/ornate'
import { paper } from './families/paper'
import { ribbon } from './families/ribbon'
import { wash } from './families/wash'
import { height, rectangle, times, white, width } from './ornaments'
import { coverRandom, type Random } from './random'
import type { CoverFamily, CoverTemplate } from './templates'
import { textShapes, type CoverTexts } from './text'

const families: Record<CoverFamily, (template: CoverTemplate, random: Random) => Shape[]> = {
  paper,
  wash,
  landscape,
  celestial,
  botanical,
  ribbon,
  ornate,
  frame,
}

function speck(base: string, random: Random) {
  // Takes five random values in a fixed order: x, y, alpha, width, height. Reordering them changes
  // the grain of existing covers.
  const [x, y] = [random() * width, random() * height]
  const color = withAlpha(base, 0.025 + 0.045 * random())
  return { box: box(x, y, 0.3 + 0.6 * random(), 0.4 + 1.7 * random()), color }
}

/** A thumbnail is the same drawing with less grain. */
export function drawStoryCover(
  template: CoverTemplate,
  texts: CoverTexts,
  measure: MeasureText,
  { thumbnail = false } = {},
): Drawing {
  // The decoration must draw from this before the grain does. As the grain comes last, a
  // thumbnail's 200 specks equal the first 200 of the full 1500. Every third speck, from index 0,
  // is white and the others have the ink colour.
  const random = coverRandom(template.id)
  const shapes: Shape[] = [
    rectangle(0, 0, width, height, template.background),
    ...families[template.family](template, random),
    {
      kind: 'specks',
      specks: times(thumbnail ? 200 : 1500, index => speck(index % 3 ? template.ink : white, random)),
    },
    ...textShapes(template, texts, measure),
  ]
  return { width, height, shapes }
}
