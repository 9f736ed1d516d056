/*
 * Derives what the status page displays from one identity record, without side effects: first the
 * flags, then the headline, action, tone and mark built on them. Minors are tested before verified
 * users in general, because a minor is by definition verified and would otherwise get the adult's
 * result.
 */
import type { IdentityAuthStatus } from '@/api/modules/identity'

/** The end of the keys `identity.headline…` and `identity.sub…`. */
type Headline = 'Under14' | 'Teen' | 'OverseasDone' | 'Done' | 'Pending' | 'Rejected' | 'Unverified'

/** What the status page shows for a record. `verified` wins over the state of a submission. */
export function summarize(info: IdentityAuthStatus) {
  const verified = !!info.verified
  // A verified record with no `ageTier` counts as a minor too.
  const minor = verified && info.ageTier !== 'ADULT'
  const overseas = info.regionType === 2
  const pending = !verified && info.status === 0
  const rejected = !verified && info.status === 2
  const needsGuardian = verified && !!info.guardianRequired && !info.guardianConsent

  function headline(): Headline {
    if (minor) return info.under14 ? 'Under14' : 'Teen'
    if (verified) return overseas ? 'OverseasDone' : 'Done'
    return pending ? 'Pending' : rejected ? 'Rejected' : 'Unverified'
  }

  function action(): 'guardian' | 'resubmit' | 'verify' | undefined {
    if (needsGuardian) return 'guardian'
    // Pending records, and verified ones that need no guardian, fall through to undefined: they
    // offer no action.
    if (!verified && !pending) return rejected ? 'resubmit' : 'verify'
  }

  return {
    verified,
    minor,
    overseas,
    pending,
    rejected,
    needsGuardian,
    needsConsent: needsGuardian && !!info.under14 && !!info.guardianConsentRequired,
    headline: headline(),
    action: action(),
    tone: minor || rejected ? 'pink' : verified ? 'gold' : 'muted',
    mark: minor || info.status === 2 ? 'info' : verified ? 'check' : 'account',
  } as const
}
