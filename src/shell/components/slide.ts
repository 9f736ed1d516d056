/**
 * The positions of two pages during a slide: at 0 the upper one covers the lower, at 1 it is off to the
 * right. The lower one moves a quarter as far and is slightly dimmed.
 */
const upperAt = (x: number) => ({ transform: `translateX(${x * 100}%)` })
const lowerAt = (x: number) => ({ transform: `translateX(${(x - 1) * 25}%)`, opacity: 0.84 + x * 0.16 })

export interface Pair {
  upper: HTMLElement
  lower?: HTMLElement | null
}

/** Holds the pages at a position; without one it resets their styles. */
export function holdAt({ upper, lower }: Pair, x?: number) {
  for (const element of [upper, lower]) element?.style.removeProperty('transform')
  lower?.style.removeProperty('opacity')
  if (x === undefined) return
  Object.assign(upper.style, upperAt(x))
  if (lower) Object.assign(lower.style, lowerAt(x))
}

export async function slide({ upper, lower }: Pair, from: number, to: number): Promise<void> {
  const still = matchMedia('(prefers-reduced-motion: reduce)').matches
  const timing = {
    duration: still ? 0 : 120 + 180 * Math.abs(to - from),
    easing: 'cubic-bezier(0.22, 0.7, 0.3, 1)',
  }
  lower?.animate([lowerAt(from), lowerAt(to)], timing)
  await upper.animate([upperAt(from), upperAt(to)], timing).finished.catch(() => {})
}
