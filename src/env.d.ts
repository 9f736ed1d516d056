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
  readonly [setting: `VITE_${string}`]: string | undefined
  /** From package.json. */
  readonly APP_VERSION: string
}
