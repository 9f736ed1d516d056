import { attribution } from '@/features/attribution'
import { writeStorage } from '@/platform/storage'

/** The user agreed to the terms on this device. */
export function savePrivacyConsent() {
  writeStorage('bjd_privacy_consent_v1', 1)
  attribution(report => report.termsAccepted())
}
