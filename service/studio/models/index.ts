/*
 * Gives each model's file name a function that builds its pieces, so the heads, eyes, lashes and
 * brows listed here are built only on call. The wigs, accessories and clothes are spread in last,
 * so their keys would replace equal ones above.
 */
import { skinColors } from '../parts'
import { body } from './body'
import { clothes } from './clothes'
import { brows, glassEyes, head, lashes } from './head'
import { bareFace, paintMakeup } from './makeup'
import type { Piece } from './shapes'
import { accessories, wigs } from './wigs'

/**
 * Both heads share this paint, which works out a colour only when it is sampled.
 */
const face = paintMakeup(bareFace, skinColors[0])

/** Every model, by the name of its file. */
export const models: Record<string, () => Piece[]> = {
  body: () => body(skinColors[0]),
  'head-open': () => head(false, face),
  'head-sleeping': () => head(true, face),
  'eyes-glass': () => glassEyes('#4A2014', '#D9822B'),
  'eyes-glass-lake': () => glassEyes('#14284E', '#3C96D2'),
  'eyes-glass-moss': () => glassEyes('#12362A', '#4FA860'),
  'eyes-glass-rose': () => glassEyes('#4E1024', '#E0486E'),
  'eyes-star': () => glassEyes('#28184E', '#8E62DC', { star: true }),
  'lashes-soft': () => lashes({ count: 2, length: 0.2 }),
  'lashes-long': () => lashes({ count: 5, length: 0.27 }),
  'brows-willow': () => brows([0.42, 0.6, 0.38], 0.05),
  'brows-shy': () => brows([0.62, 0.54, 0.28], 0.075),
  ...wigs,
  ...accessories,
  ...clothes,
}
