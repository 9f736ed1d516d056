import type { Theme } from '@/utils/app/theme'
import { contrast } from '@/utils/format/color'
import type { StyleVariables } from './resolve'

const backings: Record<Theme, string> = { day: 'rgba(14, 19, 30, 0.9)', night: 'rgba(255, 253, 249, 0.9)' }
const parsableColor = /^(#(\w{3}|\w{6}|\w{8})$|rgb)/i

const inks = { card: '--spn-ink', narration: '--spn-narration-ink' }
type Surface = keyof typeof inks

/** Undefined when the theme sets no ink for the surface, or one that cannot be parsed. */
export function hasLightInk(style: StyleVariables, surface: Surface): boolean | undefined {
  const ink = style[inks[surface]] ?? ''
  if (parsableColor.test(ink)) return contrast(ink, '#000') > contrast(ink, '#fff')
}

/**
 * The colour to put under a theme's cards or narration, if they need one. A theme is the same by day and by night,
 * so its light text on a translucent box would be unreadable on the day page, and dark text on the night page.
 */
export function cardBacking(
  style: StyleVariables,
  page: Theme,
  surface: Surface = 'card',
): string | undefined {
  // A picture may have transparent edges on purpose.
  if (style[`--spn-${surface}-img`]) return
  if (hasLightInk(style, surface) === (page === 'day')) return backings[page]
}
