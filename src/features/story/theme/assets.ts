import type { PanelAsset } from '@/api/modules/story'
import { apiBaseUrl } from '@/config'
import { isOn, readList } from '@/utils/format/values'
import { ossImageUrl } from '@/utils/media/images'

export type { PanelAsset }

/** Returns the URL of an asset ref, or '' when there is none. */
export type AssetResolver = (ref: string) => string

export const isAssetUsable = (asset: PanelAsset) =>
  asset.auditStatus === 'approved' && isOn(asset.available ?? true)

const findApproved = (ref: string, assets?: readonly PanelAsset[]) =>
  readList(assets).find(asset => asset?.ref === ref && isAssetUsable(asset))

/** The built-in refs, "cover" and "avatar:…", need no upload. */
export function isPanelAssetApproved(
  ref: unknown,
  assets?: readonly PanelAsset[],
  { allowBuiltin = true } = {},
): ref is string {
  if (typeof ref !== 'string') return false
  if (allowBuiltin && (ref === 'cover' || ref.startsWith('avatar:'))) return true
  return !!findApproved(ref, assets)
}

export function storyAssetUrl(asset?: PanelAsset): string {
  const path = asset?.url || asset?.objectPath || asset?.ref
  return path?.startsWith('mock/') ? `${apiBaseUrl}/${path}` : ossImageUrl(path)
}

/** Only approved assets resolve: a ref is the author's text and must never be used as a URL itself. */
export const resolveListedAsset = (ref: string, assets: readonly PanelAsset[]): string =>
  storyAssetUrl(findApproved(ref, assets))
