import { randomInt, randomUUID } from 'node:crypto'
import type { CaptchaChallenge } from '../../src/api/modules/user'
import { sceneHeight, scenes, sceneWidth } from './scenes'

export type PuzzleType = CaptchaChallenge['type']
export const puzzleTypes: PuzzleType[] = ['SLIDER', 'ROTATE', 'CONCAT', 'WORD_IMAGE_CLICK']

/** What solves a puzzle: how far the handle has to travel, or where to tap, in px of the picture. */
export interface Puzzle {
  travel?: number
  taps?: { x: number; y: number }[]
}

interface Track {
  startX?: number
  trackList?: { x: number; y: number }[]
}

/** Allowed distance from the solution, in px. */
const dragTolerance = 6
const tapTolerance = 20
/** The handle's full travel, which turns the disc once. */
const trackLength = 237
/** Width of the movable piece and of the turning disc, as the app draws them. */
const pieceWidth = 55
const discWidth = 100

const jigsaw = 'M1 11h14a8 8 0 1 1 16 0h14v14a8 8 0 1 1 0 16v13H1V41a8 8 0 1 0 0-16z'
const words = [...'月花星灯猫梦茶雪船糖琴叶雨舟']

const pick = <T>(list: readonly T[]): T => list[randomInt(list.length)]

function picture(width: number, height: number, content: string): string {
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}" width="${width * 2}" height="${height * 2}">${content}</svg>`
  return 'data:image/svg+xml;base64,' + Buffer.from(svg).toString('base64')
}
const sceneSized = (content: string) => picture(sceneWidth, sceneHeight, content)

const makers: Record<PuzzleType, (scene: string) => Puzzle & Omit<CaptchaChallenge, 'id' | 'type'>> = {
  SLIDER(scene) {
    const travel = randomInt(70, 235)
    const y = randomInt(12, 112)
    return {
      travel,
      backgroundImage: sceneSized(
        `${scene}<path d="${jigsaw}" transform="translate(${travel} ${y})" fill="#241c12" fill-opacity=".5" stroke="#fffdf6" stroke-width="1.4"/>`,
      ),
      templateImage: picture(
        pieceWidth,
        sceneHeight,
        `<clipPath id="piece"><path d="${jigsaw}" transform="translate(0 ${y})"/></clipPath>
         <g clip-path="url(#piece)"><g transform="translate(${-travel} 0)">${scene}</g></g>
         <path d="${jigsaw}" transform="translate(0 ${y})" fill="none" stroke="#fffdf6" stroke-width="1.8"/>`,
      ),
    }
  },

  ROTATE(scene) {
    const travel = randomInt(45, 195)
    const radius = discWidth / 2 - 1
    const [x, y] = [sceneWidth / 2, sceneHeight / 2]
    return {
      travel,
      backgroundImage: sceneSized(`${scene}<circle cx="${x}" cy="${y}" r="${radius}" fill="#241c12"/>`),
      templateImage: picture(
        discWidth,
        sceneHeight,
        `<clipPath id="disc"><circle cx="50" cy="${y}" r="${radius}"/></clipPath>
         <g clip-path="url(#disc)"><g transform="rotate(${(-travel * 360) / trackLength} 50 ${y}) translate(${50 - x} 0)">${scene}</g></g>
         <circle cx="50" cy="${y}" r="${radius}" fill="none" stroke="#fffdf6" stroke-width="1.8"/>`,
      ),
    }
  },

  CONCAT(scene) {
    const travel = randomInt(50, 225)
    const cut = randomInt(72, 118)
    const upper = `<use href="#scene" x="${-travel}"/><use href="#scene" x="${sceneWidth - travel}"/>`
    return {
      travel,
      backgroundImage: sceneSized(
        `<clipPath id="upper"><path d="M0 0h${sceneWidth}v${cut}H0z"/></clipPath>
         <g id="scene">${scene}</g><g clip-path="url(#upper)">${upper}</g>`,
      ),
      backgroundImageHeight: sceneHeight,
      data: { randomY: sceneHeight - cut },
    }
  },

  WORD_IMAGE_CLICK(scene) {
    const pool = [...words]
    const placed = [34, 92, 150, 208, 266].map(x => ({
      word: pool.splice(randomInt(pool.length), 1)[0],
      x: x + randomInt(-8, 9),
      y: randomInt(30, 152),
      turn: randomInt(-24, 25),
    }))
    const text = `text-anchor="middle" dominant-baseline="central" font-family="Songti SC, Noto Serif CJK SC, serif" font-weight="700"`
    const wanted = [...placed].sort(() => Math.random() - 0.5).slice(0, 3)
    return {
      taps: wanted.map(({ x, y }) => ({ x, y })),
      backgroundImage: sceneSized(
        scene +
          placed
            .map(
              ({ word, x, y, turn }) =>
                `<text ${text} transform="translate(${x} ${y}) rotate(${turn})" font-size="32" fill="#6b4f22" stroke="#fffdf6" stroke-width="5" stroke-linejoin="round" paint-order="stroke">${word}</text>`,
            )
            .join(''),
      ),
      templateImage: picture(
        150,
        37.5,
        `<rect width="150" height="37.5" rx="10" fill="#f6ecd9"/>` +
          wanted
            .map(
              ({ word }, n) =>
                `<text ${text} x="${35 + n * 40}" y="19" font-size="24" fill="#6b4f22">${word}</text>`,
            )
            .join(''),
      ),
    }
  },
}

/** The challenge is sent to the app; the puzzle holds its solution. */
export function makePuzzle(type: PuzzleType) {
  const { travel, taps, ...shown } = makers[type](pick(scenes))
  return { challenge: { id: randomUUID(), type, ...shown }, puzzle: { travel, taps } as Puzzle }
}

export function isSolved({ travel, taps }: Puzzle, { startX = NaN, trackList = [] }: Track): boolean {
  const near = (a: { x: number; y: number }, b: { x: number; y: number }) =>
    Math.hypot(a.x - b.x, a.y - b.y) <= tapTolerance
  if (taps) return trackList.length === taps.length && taps.every((tap, n) => near(tap, trackList[n]))
  return Math.abs((trackList.at(-1)?.x ?? NaN) - startX - travel!) <= dragTolerance
}
