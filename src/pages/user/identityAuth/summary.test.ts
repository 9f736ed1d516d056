/*
 * Feeds identity records to `summarize` and compares just the fields each row lists, since
 * `toMatchObject` ignores the others. The rows lead from an empty record through the states of a
 * submission to verified adults and minors. Two of them show that a verified adult stays "Done"
 * whatever the submission's status, though a rejected one still changes the mark.
 */
import { expect, test } from 'vitest'
import type { IdentityAuthStatus } from '@/api/modules/identity'
import { summarize } from './summary'

const adult = { verified: true, ageTier: 'ADULT' }
const teen = { verified: true, ageTier: 'TEEN', guardianRequired: true }
/**
 * Takes `guardianRequired` over from `teen`. `needsConsent` depends on it as well as on the two
 * flags added here.
 */
const child = { ...teen, under14: true, guardianConsentRequired: true }

test.each<[IdentityAuthStatus, Partial<ReturnType<typeof summarize>>]>([
  [{}, { headline: 'Unverified', action: 'verify', tone: 'muted', mark: 'account' }],
  [{ status: 0 }, { headline: 'Pending', action: undefined, pending: true }],
  [{ status: 2 }, { headline: 'Rejected', action: 'resubmit', tone: 'pink', mark: 'info' }],
  [
    { ...adult, status: 0 },
    { headline: 'Done', action: undefined, pending: false, mark: 'check' },
  ],
  [
    { ...adult, status: 2 },
    { headline: 'Done', rejected: false, tone: 'gold', mark: 'info' },
  ],
  [{ ...adult, regionType: 2 }, { headline: 'OverseasDone' }],
  [{ verified: true }, { headline: 'Teen', action: undefined, tone: 'pink' }],
  [teen, { headline: 'Teen', action: 'guardian', needsGuardian: true, needsConsent: false }],
  [child, { headline: 'Under14', action: 'guardian', needsConsent: true }],
  [
    { ...child, guardianConsent: {} },
    { action: undefined, needsGuardian: false, needsConsent: false },
  ],
])('%j shows %j', (record, expected) => {
  expect(summarize(record)).toMatchObject(expected)
})
