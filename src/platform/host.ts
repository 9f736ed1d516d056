/**
 * The API that the host app injects into the page. A plain browser has no host, and every feature falls back
 * to the browser's own.
 */
export interface AppHost {
  /** "android", "ios", "harmony" … */
  osName?: string
  osVersion?: string
  deviceModel?: string
  deviceId?: string
  /** Version, build number and name of the installed package, and the store it came from. */
  appVersion?: string
  buildCode?: string
  packageName?: string
  channel?: string
  /** Device language as a tag, e.g. "zh-Hans-CN". */
  language?: string
  statusBarHeight?: number
  safeAreaBottom?: number
  /** The link that started the app; read once, then cleared. */
  launchArgument?: string
  /** Native plugins by name. */
  plugins?: Record<string, unknown>
  /** Quits the app, as the system's back button does on the first page. */
  quit?: () => void
  /** The app's own page in the system settings. */
  openSettings?: () => void
  saveToAlbum?: (picture: Blob) => Promise<void>
  /** Shows a file in the system's document viewer, with its share menu; rejects when no app opens it. */
  openDocument?: (file: File) => Promise<void>
  /** Opens a URL outside the app, on Android in the app with `packageName`; rejects when nothing opens it. */
  openUrl?: (url: string, packageName?: string) => void | Promise<void>
  /** Android: starts an activity with these extras; throws when none takes the action. */
  startActivity?: (action: string, extras: Record<string, string | number | boolean>) => void | Promise<void>
}

declare global {
  interface Window {
    quenvaleHost?: AppHost
  }
}

export const host = (): AppHost => globalThis.window?.quenvaleHost ?? {}

/**
 * The user cancelled, the other app is missing, a permission is denied for good, or a purchase waits for a parent's
 * approval.
 */
const refusals = ['cancelled', 'notInstalled', 'denied', 'deferred'] as const

/** Why the host or the browser refused, by the error's `code` or name; undefined for any other failure. */
export function refusalOf(error: unknown) {
  const { name, code } = Object(error)
  if (name === 'AbortError') return 'cancelled'
  return name === 'NotAllowedError' ? 'denied' : refusals.find(refusal => refusal === code)
}

/** The result of a host function that may be missing or fail; undefined if it throws or rejects. */
export async function attempt<T>(call: () => T): Promise<Awaited<T> | undefined> {
  try {
    return await call()
  } catch {
    return undefined
  }
}

/** The host emits "newintent" when a link reaches the running app; the link is in `launchArgument`. */
export const onNewIntent = (listener: () => void) => addEventListener('newintent', listener)

/** A native plugin of the host app, or undefined where there is none. */
export const nativePlugin = <T>(name: string): T | undefined => host().plugins?.[name] as T | undefined

export function getOsName(): string {
  const name = (host().osName ?? '').toLowerCase()
  return name === 'ohos' || name.startsWith('harmony') ? 'harmony' : name
}

export const isIosPlatform = () => getOsName() === 'ios'
export const isAndroidPlatform = () => getOsName() === 'android'

export const systemLanguage = (): string => host().language ?? globalThis.navigator?.language ?? ''
