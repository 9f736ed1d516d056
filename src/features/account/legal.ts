import { serviceOrigin } from '@/config'
import { localeStore } from '@/store/locale'
import { openWebPage } from '@/utils/app/external-link'

export const legalDocumentPaths = {
  privacy: '/quenvale-privacy-policy.html',
  eula: '/quenvale-user-agreement.html',
  service: '/quenvale-plus-service-agreement.html',
  minorPrivacy: '/quenvale-minor-privacy-rules.html',
  community: '/docs/',
}
export type LegalDocument = keyof typeof legalDocumentPaths

/** The URL of a legal document in the current language. */
export const legalDocumentUrl = (key: LegalDocument): string =>
  `${serviceOrigin}${legalDocumentPaths[key]}?lang=${localeStore.state.locale}`

export const openLegalDocument = (key: LegalDocument) => openWebPage(legalDocumentUrl(key))
