import { nativePlugin } from './host'

export interface PushEvent {
  /** A notification arrived while the app runs, or the user tapped one. */
  type: 'receive' | 'click'
  data?: unknown
}

/** The host's push service. It keeps the tap that started the app until a listener is added, and delivers it once. */
export interface PushPlugin {
  getClientId(): Promise<{ cid?: string }>
  addListener(listener: (event: PushEvent) => void): void
  removeListener(listener: (event: PushEvent) => void): void
}

/** A plain browser has none. */
export const pushPlugin = () => nativePlugin<PushPlugin>('push')
