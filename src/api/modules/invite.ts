import { call, listCall, pageCall, type Flag } from '../call'

export interface InviteRewardTier {
  /** The number of valid invitations that it takes. */
  threshold: number
  /** In simplified Chinese, like the promotion's texts. */
  rewardDesc?: string | null
  reached?: Flag
}

export interface InvitePromo {
  brandName: string
  titleLine1: string
  titleLine2: string
  pill: string
  bullets: string[]
  scanTitle: string
  scanSub: string
}

export interface InviteInfo {
  inviteCode?: string | null
  inviteLink?: string | null
  /** A ready QR picture, shown instead of the link's. */
  qwQrUrl?: string | null
  /** Friends who have registered and verified their identity. */
  validCount?: number
  totalCount?: number
  /** By ascending threshold. */
  tiers?: InviteRewardTier[] | null
  promo?: Partial<InvitePromo> | null
  /** The user has already entered somebody's code. */
  hasInviter?: Flag
}

export interface InviteReward {
  /** The threshold that was reached. */
  tier: number
  rewardDesc?: string | null
  grantTime?: string | null
  /** 1 is granted, 2 failed, anything else pending. */
  status?: number
}

export interface InviteRecord {
  nickname?: string | null
  registerTime?: string | null
  /** 1 is valid, 2 expired, anything else still being verified. */
  status?: number
}

export const invite = {
  getInfo: call<InviteInfo | null>()('GET /invite/info'),
  getRecords: pageCall<InviteRecord>()('GET /invite/records', (page: number = 1, limit: number = 20) => ({
    page,
    limit,
  })),
  getRewards: listCall<InviteReward>()('GET /invite/rewards'),
  fillCode: call<void>()('POST /invite/fillCode', (inviteCode: string) => ({ inviteCode })),
}
