import { nativePlugin } from './host'

/** Call audio through the host's plugin; frames are passed as base64. */
export interface VoiceCallPlugin {
  isSupportedByJs(): boolean
  initializeByJs(config: CallAudioConfig): boolean | Promise<boolean>
  onVolumeByJs(listener: (level: number) => void): void
  onStateByJs(listener: (state: string) => void): void
  startByJs(onFrame: (frame: string) => void, onError: (error: CallAudioError) => void): void | Promise<void>
  feedPlaybackByJs(frame: string): void
  setMutedByJs(muted: boolean): void
  setSpeakerByJs(on: boolean): void
  stopByJs(): void
}

export interface CallAudioConfig {
  sampleRate: number
  channels: number
  frameMs: number
  /** The jitter buffer: how long received audio is delayed, so that late frames leave no gap. */
  jitterMs: number
  /** "pcm": 16-bit samples, little-endian. */
  format: string
  /** Echo cancellation, without which the doll hears itself. */
  aec: boolean
  /** Loudspeaker, else earpiece. */
  speaker: boolean
}

export interface CallAudioError {
  code?: string
  message?: string
}

export const callPlugin = () => nativePlugin<VoiceCallPlugin>('vesmoroVoiceCall')

/** Whether this device supports voice calls. A browser offers the microphone only on a secure origin. */
export function isVoiceCallSupported(): boolean {
  try {
    return callPlugin()?.isSupportedByJs() ?? !!(navigator.mediaDevices && globalThis.AudioWorkletNode)
  } catch {
    return false
  }
}
