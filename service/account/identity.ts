import type { IdentityAuthStatus } from '../../src/api/modules/identity'
import { dayFromNow } from '../dates'
import { sampleMinorId, sampleUserId, userSlice, type UserScope } from '../state'

export interface Identity {
  /** Present once the identity is verified. Overseas documents leave the birthday out. */
  person?: { name: string; birthday?: string; overseas?: boolean }
  /** Overseas documents that are waiting for review, or were rejected for this reason. */
  review?: { rejectReason?: string }
  guardian?: { name: string; phone: string; consentTime: number }
  /** When a verified identity was last replaced, in ms. */
  changedAt?: number
}

const reauthIntervalDays = 90
const reviewMs = 30_000

/** A verified person of this age. */
export const personAged = (years: number, name = '林栗子') => ({
  name,
  birthday: dayFromNow(-Math.round((years + 0.5) * 365)),
})

/** The sample user is a verified adult, the sample minor is 12 and has no guardian, everybody else is unverified. */
export const identityOf = userSlice<Identity>(({ id }) => {
  if (id === sampleUserId) return { person: { name: '林栗子', birthday: '1998-05-02' } }
  return id === sampleMinorId ? { person: personAged(12, '周小满') } : {}
})

/** Completed years since a "1998-05-02" date. */
export function ageOf(birthday: string): number {
  const asNumber = (date: string) => Number(date.replaceAll('-', ''))
  return Math.floor((asNumber(dayFromNow(0)) - asNumber(birthday)) / 10_000)
}

/** Approves overseas documents after a short while, unless the identity is settled otherwise first. */
export function reviewDocuments(identity: Identity, name: string) {
  const review = (identity.review = {})
  const approve = () => {
    if (identity.review === review)
      Object.assign(identity, { person: { name, overseas: true }, review: undefined })
  }
  setTimeout(approve, reviewMs).unref()
}

const maskName = (name: string) => name[0].padEnd(name.length, '*')
const maskPhone = (phone: string) => phone.replace(/^(?:\+86)?(\d{3})\d+(\d{4})$/, '$1****$2')

/** The status record, derived from the stored identity. Other routes read the user's rights from it. */
export function identityStatus(scope: UserScope): IdentityAuthStatus {
  const { person, review, guardian, changedAt } = identityOf(scope)
  const age = person?.birthday ? ageOf(person.birthday) : Infinity
  const guardianRequired = age < 18 && !person?.overseas
  const guardianConsentRequired = guardianRequired && age < 14
  const lacksConsent = guardianConsentRequired && !guardian
  const reauthNextAvailableAt = changedAt && changedAt + reauthIntervalDays * 86_400_000
  return {
    ageConfirmed: !!scope.user.ageConfirmed,
    verified: !!person,
    status: person ? 1 : review && (review.rejectReason === undefined ? 0 : 2),
    regionType: (person ? person.overseas : review) ? 2 : 1,
    rejectReason: review?.rejectReason,
    realNameMasked: person && maskName(person.name),
    birthday: person?.birthday,
    ageTier: person && (age < 14 ? 'CHILD' : age < 18 ? 'TEEN' : 'ADULT'),
    minor: age < 18,
    under14: age < 14,
    guardianRequired,
    guardianConsentRequired,
    guardianConsent: guardian && {
      guardianNameMasked: maskName(guardian.name),
      guardianPhoneMasked: maskPhone(guardian.phone),
      consentTime: guardian.consentTime,
    },
    reauthAllowed: !reauthNextAvailableAt || reauthNextAvailableAt <= Date.now(),
    reauthNextAvailableAt,
    reauthIntervalDays,
    paymentEligible: !!person && !lacksConsent,
    paymentBlockReason: !person ? 'REAL_NAME' : lacksConsent ? 'GUARDIAN_CONSENT' : null,
  }
}
