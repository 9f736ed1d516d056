import type { Theme } from '@/utils/app/theme'
import { contrast } from '@/utils/format/color'
import type { StyleVariables } from './resolve'

const backings: Record<Theme, string> = { day: 'rgba(14, 19, 30, 0.9)', night: 'rgba(255, 253, 249, 0.9)' }
const parsableColor = /^(#(\w{3}|\w{6}|\w{8})$|rgb)/i

/**
 * The colour to put under a theme's cards, if they need one. A theme is the same by day and by night, so its
 * light text on a translucent card would be unreadable on the day page, and dark text on the night page.
 */
export function cardBacking(style: StyleVariables, page: Theme): string | undefined {
  const ink = style['--spn-ink'] ?? ''
  // A card picture may have transparent edges on purpose.
  if (!parsableColor.test(ink) || style['--spn-card-img']) return
  const isLight = contrast(ink, '#000') > contrast(ink, '#fff')
  if (isLight === (page === 'day')) return backings[page]
}
