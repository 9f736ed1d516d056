/*
 * Turns a draft and the parts recorded with its order into the texts of the order page. Fields
 * that go by several names are read in a fixed order, the first filled one winning, and prices
 * pass through one formatter.
 */
import type { AvatarDraftRecord, DraftComponent } from '@/api/modules/avatar'
import { t } from '@/texts'
import { readList } from '@/utils/format/values'
import { ossImageUrl } from '@/utils/media/images'
import { priceInFen } from './editor/parts/part'

/**
 * Zero is a price, a lacking one gives "--", and text that is no number is shown unchanged.
 */
function formatAmount(price?: number | string | null): string {
  if (price == null || price === '') return '--'
  return Number.isNaN(Number(price)) ? String(price) : (priceInFen({ price: Number(price) }) / 100).toFixed(2)
}

/** What the order page shows. The parts as they were ordered win over the draft's. */
export function summarizeOrder(draft: Partial<AvatarDraftRecord>, ordered?: DraftComponent[]) {
  // The length is tested because an empty snapshot must still fall back to the draft's parts.
  const parts = readList(ordered).length ? ordered : draft.components
  return {
    name: draft.name || t('avatarOrderDetail.defaultName'),
    picture: ossImageUrl(draft.cover || draft.previewImageUrl || draft.previewImage),
    orderId: String(draft.orderId ?? ''),
    matchCode: String(
      draft.matchCode || draft.matchingCode || draft.shareCode || draft.draftCode || draft.password || '',
    ),
    total: formatAmount(draft.totalPrice),
    createTime: draft.createTime || draft.createDate,
    parts: readList(parts).map((part, index): [string, string] => [
      part.name || part.componentName || t('avatarOrderDetail.componentFallback', { index: index + 1 }),
      formatAmount(part.price),
    ]),
  }
}
