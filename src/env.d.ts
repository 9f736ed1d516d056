/// <reference types="vite/client" />

declare module '*.vue' {
  import type { DefineComponent } from 'vue'
  const component: DefineComponent<object, object, unknown>
  export default component
}

/** Provided by scripts/build/texts.ts. */
declare module 'virtual:texts' {
  export const startBundle: string
  export const fullBundle: string
  export function fetchBundle(bundle: string, language: string): Promise<Record<string, string | string[]>>
}

interface ImportMetaEnv {
  readonly VITE_SERVICE_ORIGIN?: string
  readonly VITE_SUPPORT_QR_URL?: string
  readonly VITE_QR_IMAGE_SERVICE_URL?: string
  readonly VITE_FILING_RECORD_URL?: string
  readonly VITE_ICP_FILING_URL?: string
  readonly VITE_SUPPORT_EMAIL?: string
  readonly VITE_SUPPORT_PHONE?: string
  readonly VITE_SUPPORT_XIAOHONGSHU_QR_URL?: string
  readonly VITE_APPLE_MAPS_URL?: string
  readonly VITE_COMPANY_NAME?: string
  readonly VITE_UNIVERSAL_LINKS?: string
}
