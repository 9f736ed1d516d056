import { nativePlugin } from './host'

/** A call's sound as the phone's own plugin carries it; frames cross as base64 text. */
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
  /** Length of a frame. */
  frameMs: number
  /** How long received sound waits, so that frames that come late leave no gap. */
  jitterMs: number
  /** "pcm": 16-bit samples, little-endian. */
  format: string
  /** Echo cancellation: else the doll hears itself. */
  aec: boolean
  /** Loudspeaker, else earpiece. */
  speaker: boolean
}

export interface CallAudioError {
  code?: string
  message?: string
}

export const callPlugin = () => nativePlugin<VoiceCallPlugin>('vesmoroVoiceCall')

/** Whether this device can hold a voice call. A browser opens its microphone only for a safe address. */
export function isVoiceCallSupported(): boolean {
  try {
    return callPlugin()?.isSupportedByJs() ?? !!(navigator.mediaDevices && globalThis.AudioWorkletNode)
  } catch {
    return false
  }
}
