import type { MemberPlan } from '../../src/api/modules/member'
import { userSlice, type UserScope } from '../state'

export const normalBenefits = {
  dailyChatCharLimit: 6000,
  dailyImageLimit: 10,
  agentMaxCount: 10,
  personaMaxChars: 2000,
  checkinTileMultiplier: 1,
  worldbookMaxEntries: 50,
  worldbookEntryMaxChars: 500,
  worldbookTotalMaxChars: 2000,
  storyOpeningMaxChars: 2000,
  storyBodyMaxChars: 2000,
  storyCardTemplateMaxChars: 2000,
}

export const memberBenefits: typeof normalBenefits = {
  dailyChatCharLimit: 30000,
  dailyImageLimit: 50,
  agentMaxCount: 30,
  personaMaxChars: 6000,
  checkinTileMultiplier: 2,
  worldbookMaxEntries: 100,
  worldbookEntryMaxChars: 5000,
  worldbookTotalMaxChars: 10000,
  storyOpeningMaxChars: 10000,
  storyBodyMaxChars: 10000,
  storyCardTemplateMaxChars: 10000,
}

export const plans: MemberPlan[] = [
  { planType: 'MONTHLY', durationMonths: 1, priceCents: 3000 },
  { planType: 'QUARTERLY', durationMonths: 3, priceCents: 7800, recommend: true },
  { planType: 'YEARLY', durationMonths: 12, priceCents: 24800 },
  { planType: 'AUTO_MONTHLY', durationMonths: 1, priceCents: 2500, available: false },
]

/** `until` is the end of the membership in ms. */
export const membershipOf = userSlice(() => ({ until: 0 }))

export const isMember = (scope: UserScope) => membershipOf(scope).until > Date.now()

export const benefitsOf = (scope: UserScope) => (isMember(scope) ? memberBenefits : normalBenefits)

/** Starts a membership, or extends the running one. */
export function grantMembership(scope: UserScope, months: number) {
  const membership = membershipOf(scope)
  const end = new Date(Math.max(membership.until, Date.now()))
  membership.until = end.setMonth(end.getMonth() + months)
}
