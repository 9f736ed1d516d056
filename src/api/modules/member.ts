import { call, listCall, type Flag } from '../call'
import type { WalletChannel, WechatPrepay } from './payment'

/** The daily quota of free characters. */
export interface MemberUsage {
  dailyChatCharLimit?: number | null
  dailyChatCharUsed?: number | null
}

/** Limits that depend on the membership. For the world book and stories, 0 is unlimited. */
export interface MemberBenefits {
  dailyChatCharLimit?: number | null
  dailyImageLimit?: number | null
  agentMaxCount?: number | null
  checkinTileMultiplier?: number | null
  personaMaxChars?: number | string | null
  worldbookEntryMaxChars?: number | string | null
  worldbookTotalMaxChars?: number | string | null
  worldbookMaxEntries?: number | string | null
  worldbookEntryNameMaxChars?: number | string | null
  worldbookEntryKeywordsMaxChars?: number | string | null
  storyOpeningMaxChars?: number | string | null
  storyBodyMaxChars?: number | string | null
  storyCardTemplateMaxChars?: number | string | null
  storyCharactersMaxChars?: number | string | null
}

/** Some benefits may also stand at the top level. */
export interface MemberInfo extends MemberBenefits {
  member?: Flag
  memberStatus?: string | null
  expireTime?: string | null
  normalBenefits?: MemberBenefits | null
  memberBenefits?: MemberBenefits | null
  /** In force for this user today. */
  currentBenefits?: MemberBenefits | null
  todayUsage?: { dailyChatCharUsed?: number; dailyImageUsed?: number } | null
}

export type MemberPlanType = 'MONTHLY' | 'QUARTERLY' | 'YEARLY' | 'AUTO_MONTHLY' | (string & {})

export interface MemberPlan {
  planType: MemberPlanType
  name?: string | null
  durationMonths: number
  priceCents: number
  recommend?: boolean
  /** Only an explicit false takes the plan off sale. */
  available?: boolean
  unavailableReason?: string | null
}

export interface MemberOrder {
  orderId?: string
  alipayOrderStr?: string
  payment?: WechatPrepay
}

export const member = {
  getPlans: listCall<MemberPlan>()('GET /member/plans'),
  getInfo: call<MemberInfo | null>()('GET /member/info'),
  createOrder: call<MemberOrder>({ isRepeatable: true })(
    'POST /member/orders',
    (planType: MemberPlanType, payChannel: WalletChannel) => ({
      planType,
      payType: 'APP',
      payChannel,
      openId: '',
    }),
  ),
  cancelAutoRenew: call()('POST /member/auto-renew/cancel'), // for a later page
  getUsage: call<MemberUsage | null>()('GET /member/usage'),
}
