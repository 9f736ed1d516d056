import { isPanelAssetApproved, resolveListedAsset, type AssetResolver, type PanelAsset } from './assets'
import { isThemeValue, sanitizeThemeVars } from './sanitize'
import { themeSurfaces, themeTokenTypes, type PanelThemeVars } from './tokens'

export type StyleVariables = Record<string, string>

interface ResolveOptions {
  resolveAsset?: AssetResolver
  isApproved?: (ref: string) => boolean
}

/** Turns sanitized tokens into style variables: pictures and sheet cells are resolved, lengths keep their rpx. */
export function resolveThemeVars(
  vars: PanelThemeVars,
  { resolveAsset = () => '', isApproved = () => true }: ResolveOptions = {},
): StyleVariables {
  function picture(value?: string): string | undefined {
    const ref = value?.startsWith('ref:') && value.slice('ref:'.length)
    const url = ref && isApproved(ref) && resolveAsset(ref)?.trim()
    if (url && !/["'()\s\\]/.test(url)) return `url("${url}")`
  }

  const style: StyleVariables = {}
  for (const [name, value] of Object.entries(vars)) {
    const type = themeTokenTypes.get(name)
    if (type && type !== 'image' && type !== 'grid' && type !== 'cell') style[name] = value
  }
  function paint(surface: string, img: string, { size, pos }: { size: string; pos: string }) {
    style[`--spn-${surface}-img`] = img
    style[`--spn-${surface}-size`] = size
    style[`--spn-${surface}-pos`] = pos
  }

  const cardImage = picture(vars['--spn-card-image'])
  if (cardImage) paint('card', cardImage, { size: 'cover', pos: 'center' })
  const sheet = picture(vars['--spn-sheet'])
  for (const surface of themeSurfaces) {
    const cell = sheetCell(vars['--spn-sheet-grid'], vars[`--spn-${surface}-cell`])
    if (sheet && cell) paint(surface, sheet, cell)
  }
  if (vars['--spn-card-blur']) style['--spn-card-filter'] = `blur(${vars['--spn-card-blur']})`
  return style
}

/** The background size and position that show one cell; undefined for a cell outside the grid. */
function sheetCell(grid: string, cell: string) {
  if (!isThemeValue('grid', grid) || !isThemeValue('cell', cell)) return
  const [rows, columns] = grid.split(/x/i).map(Number)
  const [row, column] = cell.split(',').map(Number)
  if (row >= rows || column >= columns) return
  return {
    size: `${100 * columns}% ${100 * rows}%`,
    pos: `${cellPercent(column, columns)} ${cellPercent(row, rows)}`,
  }
}

const cellPercent = (index: number, count: number) =>
  `${count > 1 ? Number(((index / (count - 1)) * 100).toFixed(2)) : 0}%`

/** Rewrites every rpx length in a CSS value, as browsers do not know the unit. */
export const rpxToCss = (value: string) => value.replace(/(-?\d*\.?\d+)rpx/gi, 'calc($1 * var(--rpx))')

/** Keeps a valid but huge length or shadow from pushing away or painting over what lies around a card. */
function withinBounds(name: string, value: string): string {
  const type = themeTokenTypes.get(name)
  if (type === 'shadow') return value.replace(/-?[\d.]+(?:r?px|r?em)/gi, 'clamp(-32px, $&, 32px)')
  if (type !== 'length' || value === '0' || name.includes('radius')) return value
  return `min(${value}, ${name === '--spn-user-width' ? '100%' : '64px'})`
}

/** A story's raw theme, checked and ready for a `:style` binding. */
export function panelThemeStyle(
  theme: unknown,
  assets: readonly PanelAsset[],
  resolveAsset: AssetResolver = ref => resolveListedAsset(ref, assets),
): StyleVariables {
  const { vars } = sanitizeThemeVars(theme)
  for (const name in vars) vars[name] = withinBounds(name, vars[name])
  const style = resolveThemeVars(vars, {
    resolveAsset,
    isApproved: ref => isPanelAssetApproved(ref, assets),
  })
  // A picture's URL may contain something like "2rpx".
  for (const name in style) if (!name.endsWith('-img')) style[name] = rpxToCss(style[name])
  return style
}
