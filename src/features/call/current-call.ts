import { shallowRef } from 'vue'

export type CallPhase = 'calling' | 'in_call' | 'reconnecting' | 'exhausted' | 'ended'

export interface Call {
  phase: CallPhase
  agent: { id: string; name: string; avatar: string }
  /** Seconds in the call; while the line is gone they stand still. */
  elapsedSec: number
  /** Seconds of call time left today; -1 while nobody has told. */
  remainingSec: number
  muted: boolean
  speaker: boolean
  subtitle: string
  /** Whose words the subtitle has. */
  subtitleRole: 'me' | 'assistant'
  speaking: boolean
  /** How loud the doll is heard, 0 to 1. */
  volume: number
  /** Why the call failed. */
  errorText: string
}

/** The app's one call, until it is put away. Only the call manager, which loads with the first call, changes it. */
export const currentCall = shallowRef<Call>()

/** A call whose time is used up still counts, until it is put away. */
export const isCalling = () => !!currentCall.value && currentCall.value.phase !== 'ended'
