import { call, type Flag } from '../call'

/** The daily quota of free characters. */
export interface MemberUsage {
  dailyChatCharLimit?: number | null
  dailyChatCharUsed?: number | null
}

/** Limits that depend on the membership. For the world book, 0 is unlimited. */
export interface MemberBenefits {
  personaMaxChars?: number | string | null
  worldbookEntryMaxChars?: number | string | null
  worldbookTotalMaxChars?: number | string | null
  worldbookMaxEntries?: number | string | null
  worldbookEntryNameMaxChars?: number | string | null
  worldbookEntryKeywordsMaxChars?: number | string | null
}

/** Some benefits may also stand at the top level. */
export interface MemberInfo extends MemberBenefits {
  member?: Flag
  memberStatus?: string | null
  expireTime?: string | null
  currentBenefits?: MemberBenefits | null
}

export const member = {
  getPlans: call()('GET /member/plans'),
  getInfo: call<MemberInfo | null>()('GET /member/info'),
  createOrder: call()('POST /member/orders'),
  cancelAutoRenew: call()('POST /member/auto-renew/cancel'),
  getUsage: call<MemberUsage | null>()('GET /member/usage'),
}
