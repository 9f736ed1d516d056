/*
 * Reduces the several status fields of a design to the one step shown to the user.
 */
import type { AvatarDraftRecord } from '@/api/modules/avatar'

/** The steps of a custom doll, in order. */
export const dollStatusSteps = ['draft', 'ordered', 'accepted', 'producing', 'shipped', 'received'] as const
export type DollStep = (typeof dollStatusSteps)[number]

const dollStatusMap: Record<string, DollStep | undefined> = {
  DRAFT: 'draft',
  PAYING: 'draft',
  FAILED: 'draft',
  CLOSED: 'draft',
  SUCCESS: 'ordered',
  ACCEPTED: 'accepted',
  PRODUCING: 'producing',
  SHIPPED: 'shipped',
  RECEIVED: 'received',
}

/**
 * The first field that is not empty decides, in any letter case, and a known status beats the paid
 * flag: PAYING with `isPaid` 1 stays a draft, while the unmapped PACKED with 1 becomes ordered.
 */
export function resolveDollStatus(draft: AvatarDraftRecord): DollStep {
  const status = String(draft.productionStatus || draft.orderStatus || draft.dollStatus || '').toUpperCase()
  return dollStatusMap[status] ?? (String(draft.isPaid) === '1' ? 'ordered' : 'draft')
}
