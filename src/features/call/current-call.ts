import { shallowRef } from 'vue'

export type CallPhase = 'calling' | 'in_call' | 'reconnecting' | 'exhausted' | 'ended'

export interface Call {
  phase: CallPhase
  agent: { id: string; name: string; avatar: string }
  /** Paused while reconnecting. */
  elapsedSec: number
  /** Call time left today; -1 until the service reports it. */
  remainingSec: number
  muted: boolean
  speaker: boolean
  subtitle: string
  subtitleRole: 'me' | 'assistant'
  speaking: boolean
  /** Level of the doll's voice, 0 to 1. */
  volume: number
  /** Why the call failed. */
  errorText: string
}

/** The current call, until it is cleared. Only the call manager, which is loaded lazily, changes it. */
export const currentCall = shallowRef<Call>()

/** Whether a call is being made or goes on. */
export const isCalling = () =>
  !!currentCall.value && !['exhausted', 'ended'].includes(currentCall.value.phase)
