/** Returns the next value from 0 to below 1. The order of the calls decides the picture. */
export type Random = () => number

/** The same values for the same template, so that its cover and its thumbnail always look alike. */
export function coverRandom(id: string): Random {
  let seed = [...id].reduce((seed, character) => (31 * seed + character.codePointAt(0)!) % 2 ** 32, 7)
  return () => {
    seed = (seed * 1664525 + 1013904223) % 2 ** 32
    return seed / 2 ** 32
  }
}
