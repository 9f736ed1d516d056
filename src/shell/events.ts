import { onScopeDispose } from 'vue'
import { describeError } from '@/platform/log'

/** The usage timer's state, in seconds where the name does not say otherwise. */
export interface UsageSnapshot {
  minor: boolean
  dailyLimitMinutes: number | null
  usedSeconds: number
  chatSeconds: number
  voiceSeconds: number
  /** Null without a daily limit. */
  remainingSeconds: number | null
  blocked: boolean
  resetAt: string | null
  continuousSeconds: number
  /** A reminder to rest that has not been answered. */
  pendingRemind: { reachedSeconds: number; nextRemindSeconds: number } | null
}

/** Every broadcast inside the app, with its payload. */
export interface AppEvents {
  /** The app is in the foreground: after the launch and on every return. */
  'app:show': void
  'app:hide': void
  APP_CHECK_UPDATE: void
  APP_THEME_CHANGE: 'day' | 'night'
  'locale-change': string
  'user-login': void
  'user-logout': void
  'push-received': unknown
  CHAT_HISTORY_CLEARED: { agentId: string }
  'agent:refresh': void
  'personaQuiz:apply': { agentId: string; text: string }
  MURMUR_READ: void
  'message-unread-changed': number
  'wa-checkin-changed': boolean
  'user-profile-updated': void
  'sound:refresh': void
  /** A message of the page `static/file-picker`, forwarded by whoever hosts it. */
  'file-picker': { type: 'file' | 'cancel'; name?: string; size?: number; path?: string } | undefined
  USAGE_REMIND: UsageSnapshot
  USAGE_MINOR_LIMIT: UsageSnapshot
  USAGE_QUOTA_CHANGE: UsageSnapshot
  /** A story's save has ended after its editor closed. */
  'story:saved-late': void
  /** The crop page's results: the object path of an uploaded cover, or the cropped file. */
  'story:cover': string
  'plan-entry:crop': { target: 'cover' | 'gallery'; file?: File; cancelled?: true }
  'vault:photo-crop': { index: number; file?: File; cancelled?: true }
  /** The parts of the doll in the 3D editor, after every change. */
  'avatar:unity_model_payload_change': { components: object[] }
  /** What was said in a call, by the user ("me") or by the doll that is called. */
  'call:subtitle': { agentId: string; text: string; role: 'me' | 'assistant' }
}

type Listener<K extends keyof AppEvents> = (payload: AppEvents[K]) => void
const listeners = new Map<keyof AppEvents, Set<Listener<never>>>()

/** Listens until the returned function is called. */
export function onAppEvent<K extends keyof AppEvents>(name: K, listener: Listener<K>): () => void {
  const set = listeners.get(name) ?? new Set()
  listeners.set(name, set.add(listener as Listener<never>))
  return () => set.delete(listener as Listener<never>)
}

/** Listens as long as the surrounding component or scope lives. */
export function useAppEvent<K extends keyof AppEvents>(name: K, listener: Listener<K>) {
  onScopeDispose(onAppEvent(name, listener))
}

/** Runs every listener before it returns; one that throws does not stop the others. */
export function emitAppEvent<K extends keyof AppEvents>(
  name: K,
  ...[payload]: AppEvents[K] extends void ? [] : [AppEvents[K]]
) {
  for (const listener of [...(listeners.get(name) ?? [])]) {
    try {
      ;(listener as (payload: unknown) => void)(payload)
    } catch (error) {
      console.error(`[events] a listener of ${name} failed`, describeError(error))
    }
  }
}
