import { writeStorage } from '@/platform/storage'

/** The user agreed to the terms on this device. */
export const savePrivacyConsent = () => writeStorage('bjd_privacy_consent_v1', 1)
