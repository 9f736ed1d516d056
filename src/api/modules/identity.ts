export type PaymentBlockReason = 'REAL_NAME' | 'GUARDIAN_CONSENT'

/** The account's identity record. Dates are texts or milliseconds. */
export interface IdentityAuthStatus {
  verified?: boolean
  /** Of a submission that is not verified: 0 is under review, 2 is rejected. */
  status?: number
  /** 2 is an overseas identity. */
  regionType?: number
  rejectReason?: string
  /** As long as the name, with "*" for each hidden character. */
  realNameMasked?: string
  birthday?: string | number
  /** Anything but "ADULT" is a minor's tier. */
  ageTier?: string
  ageConfirmed?: boolean
  minor?: boolean
  under14?: boolean
  /** A guardian must be registered. */
  guardianRequired?: boolean
  /** The guardian must also consent. */
  guardianConsentRequired?: boolean
  guardianConsent?: {
    guardianNameMasked?: string
    guardianPhoneMasked?: string
    consentTime?: string | number
  } | null
  /** Only an explicit false locks a change of the identity. */
  reauthAllowed?: boolean
  reauthNextAvailableAt?: string | number
  reauthIntervalDays?: number
  /** Only an explicit false blocks paying. */
  paymentEligible?: boolean
  paymentBlockReason?: PaymentBlockReason | null
}

export interface MainlandIdentity {
  realName: string
  idCard: string
  /** With the dialling code. */
  mobile: string
  mobileCaptcha: string
}

export interface GuardianConsent {
  guardianName: string
  guardianIdNo: string
  guardianPhone: string
  mobileCaptcha: string
  relation?: 'father' | 'mother' | 'other'
}

export interface OverseasIdentity {
  /** The region's name as it was shown or typed, not its code. */
  countryRegion: string
  realName: string
  documentNo: string
  frontImageUrl: string
  backImageUrl: string
}
