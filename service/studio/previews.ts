/*
 * Draws PNG pictures of single parts and of whole dolls. Both start from a list of worn parts,
 * which `dress` turns into model pieces: it keeps one part per place, paints makeup onto the face
 * and eyeballs, and applies the chosen colours. The pieces are then rendered with the camera of a
 * frame and encoded. Built models are kept in a shared map, so `dress` copies pieces instead of
 * changing them.
 */
import { toPng } from './formats/images'
import { render, type Shot } from './formats/render'
import { models } from './models'
import { bareFace, makeups, paintMakeup } from './models/makeup'
import type { Piece } from './models/shapes'
import { findEntry, type Frame, isLens, skinColors, type Worn } from './parts'

/**
 * Defaults for the close-up frames. A part drawn later from the same tab replaces its default
 * here.
 */
const face: Worn[] = [['body'], ['head-open'], ['eyes-glass'], ['lashes-soft'], ['brows-willow']]

/** How a part is shown, and what the doll wears with it. */
const frames: Record<Frame, Shot & { wears: Worn[] }> = {
  doll: { middle: 20, span: 45, yaw: -0.2, wears: face },
  head: { middle: 33.2, span: 20, yaw: -0.25, wears: [...face, ['wig-bob'], ['dress-sailor']] },
  face: { middle: 32.3, span: 10.5, yaw: 0, wears: [...face, ['wig-buns', 5]] },
  eyes: { middle: 32.4, span: 3.8, yaw: -0.3, aside: 0.85, wears: face },
  outfit: { middle: 17.5, span: 23, yaw: -0.25, wears: [['body']] },
  legs: { middle: 6.6, span: 15, yaw: -0.5, wears: [['body']] },
  feet: { middle: 2.6, span: 8.5, yaw: -0.6, wears: [['body'], ['socks-knee']] },
}

/**
 * Never emptied; it holds at most one entry per model name.
 */
const built = new Map<string, Piece[]>()

/**
 * The name must be a key of `models`. The returned array is the cached one, so callers must not
 * modify it.
 */
function piecesOf(name: string): Piece[] {
  if (!built.has(name)) built.set(name, models[name]())
  return built.get(name)!
}

/** Of two parts for one place the later is worn. */
function dress(wears: Worn[]): Piece[] {
  // Every id must be known, since the steps below read `part` and `tab` from each entry.
  const entries = wears.map(([id, option = 0]) => ({ ...findEntry(id)!, option }))
  // A Map keeps the last value for a key. The two heads sit in different tabs, so they share the
  // key 'head'; otherwise a doll could wear both.
  const worn = [
    ...new Map(
      entries.map(entry => [entry.part.id.startsWith('head-') ? 'head' : entry.tab, entry]),
    ).values(),
  ]
  // Makeup has no pieces of its own here; it only changes the paint of other pieces.
  const painted = worn.filter(({ tab }) => tab.category === '妆面').map(({ part }) => part)
  // The list must contain a body, or there is no option to read.
  const skin = skinColors[worn.find(({ tab }) => tab.category === '素体')!.option]
  const onFace = painted.filter(part => !isLens(part)).flatMap(({ id }) => makeups[id])
  // Keyed by piece name: pieces called `face` or `eyeball` take these paints, and others keep
  // their own.
  const paints: Record<string, Piece['paint']> = {
    face: paintMakeup(onFace.length ? onFace : bareFace, skin),
    eyeball: paintMakeup(
      painted.filter(isLens).flatMap(({ id }) => makeups[id]),
      '#FFFFFF',
    ),
  }
  // A style's option picks its model, so ['eyes-glass', 2] builds 'eyes-glass-moss'; a part
  // without styles uses its id.
  return worn
    .filter(({ part }) => !painted.includes(part))
    .flatMap(({ part: { id, colors, styles = {} }, option }) =>
      piecesOf(Object.values(styles)[option] ?? id).map(piece => ({
        ...piece,
        paint: paints[piece.name] ?? piece.paint,
        ...(colors && { color: colors[option], reflectance: 1 }),
      })),
    )
}

/**
 * The part goes last, so it beats the frame's default for the same place. Drawing 'body' with
 * option 2 thus also gives the face the third skin colour. An unknown id gives undefined.
 */
export function drawPart(id: string, option: number): Uint8Array | undefined {
  const frame = findEntry(id)?.tab.frame
  if (frame) return toPng(render(dress([...frames[frame].wears, [id, option]]), frames[frame], 200, 200), 200)
}

/**
 * Uses only the camera of the `doll` frame, so `wears` must be complete, body included.
 */
export const drawDoll = (wears: Worn[]) => toPng(render(dress(wears), frames.doll, 480, 600), 480, 600)
