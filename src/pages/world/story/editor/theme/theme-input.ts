import type { PanelAsset } from '@/features/story/theme/assets'
import { themeAssetPlaceholder, themePacks, type ThemePack } from '@/features/story/theme/packs'
import { sanitizeThemeVars } from '@/features/story/theme/sanitize'
import type { PanelThemeVars } from '@/features/story/theme/tokens'
import { isRecord } from '@/features/story/json'
import { t } from '@/texts'
import { parseJson } from '@/utils/format/values'

export const imageTokens = ['--spn-sheet', '--spn-card-image'] as const
export type ImageToken = (typeof imageTokens)[number]

export const formatThemeDraft = (vars: PanelThemeVars) =>
  Object.keys(vars).length ? JSON.stringify(vars, null, 2) : ''

const glass = themePacks.find(pack => pack.id === 'glass')!.vars
const exampleTokens = 'ink dim accent card card-bg card-image card-blur card-shadow line radius-card bar-fill'

export const themeVarsExample = formatThemeDraft(
  Object.fromEntries(
    exampleTokens.split(' ').map(name => [`--spn-${name}`, glass[`--spn-${name}`] ?? themeAssetPlaceholder]),
  ),
)

/** All or nothing: one refused token refuses the whole text. */
export function parseThemeDraft(draft: string): { vars: PanelThemeVars } | { error: string } {
  const value = draft.trim() ? parseJson(draft) : {}
  if (value === undefined) return { error: t('story.themeStyle.jsonInvalid') }
  if (!isRecord(value)) return { error: t('story.themeStyle.objectRequired') }
  const { vars, rejected } = sanitizeThemeVars(value)
  if (!rejected.length) return { vars }
  const names = rejected.slice(0, 3).map(({ name }) => name)
  const more = rejected.length > 3 ? t('story.themeStyle.rejectedMore', [rejected.length]) : ''
  return { error: t('story.themeStyle.unsupported', [names.join(', '), more]) }
}

/** The pack's tokens, with the picture in place of the placeholder. */
export function packVars({ vars }: ThemePack, picture?: PanelAsset): PanelThemeVars {
  const filled = { ...vars }
  for (const token of imageTokens)
    if (picture && filled[token] === themeAssetPlaceholder) filled[token] = `ref:${picture.ref}`
  return sanitizeThemeVars(filled).vars
}

export const usesAsset = (vars: PanelThemeVars, token: ImageToken, { ref }: PanelAsset) =>
  vars[token] === `ref:${ref}`

export function toggleAsset(vars: PanelThemeVars, token: ImageToken, asset: PanelAsset): PanelThemeVars {
  const value = usesAsset(vars, token, asset) ? undefined : `ref:${asset.ref}`
  return sanitizeThemeVars({ ...vars, [token]: value }).vars
}
