import { serviceOrigin } from '@/config'
import { openPage } from '@/shell/pages'
import { localeStore } from '@/store/locale'

export const legalDocumentPaths = {
  privacy: '/quenvale-privacy-policy.html',
  eula: '/quenvale-user-agreement.html',
  service: '/quenvale-plus-service-agreement.html',
  minorPrivacy: '/quenvale-minor-privacy-rules.html',
  community: '/docs/',
}
export type LegalDocument = keyof typeof legalDocumentPaths

/** The service's page of a document, in the language of the moment. */
export const legalDocumentUrl = (key: LegalDocument): string =>
  `${serviceOrigin}${legalDocumentPaths[key]}?lang=${localeStore.state.locale}`

/** Shows an outside page inside the app. */
export const openWebPage = (url: string) => openPage('pages/webview/index', { url })

export const openLegalDocument = (key: LegalDocument) => openWebPage(legalDocumentUrl(key))
