import { Microphone } from './microphone'
import { callPlugin, type CallAudioConfig, type CallAudioError, type VoiceCallPlugin } from './voice-call'

/** Audio input and output of one call. A frame is `frameMs` of raw audio. */
export interface CallAudio {
  /** False if this device does not support it. */
  initialize(config: CallAudioConfig): boolean | Promise<boolean>
  /** The output level, 0 to 1. */
  onVolume(listener: (level: number) => void): void
  /** The call state reported by the host: "reconnecting", "in_call", "ended" … */
  onState?(listener: (state: string) => void): void
  /** Opens the microphone; only `stop` releases it, also when this fails. */
  start(onFrame: (frame: ArrayBuffer) => void, onError: (error: CallAudioError) => void): void | Promise<void>
  feedPlayback(frame: ArrayBuffer): void
  setMuted(muted: boolean): void
  setSpeaker(on: boolean): void
  stop(): void
}

export function createCallAudio(): CallAudio {
  const plugin = callPlugin()
  return plugin ? phoneAudio(plugin) : new BrowserCallAudio()
}

const phoneAudio = (plugin: VoiceCallPlugin): CallAudio => ({
  initialize: config => plugin.initializeByJs(config),
  onVolume: listener => plugin.onVolumeByJs(listener),
  onState: listener => plugin.onStateByJs(listener),
  start: (onFrame, onError) => plugin.startByJs(frame => onFrame(fromBase64(frame)), onError),
  feedPlayback: frame => plugin.feedPlaybackByJs(toBase64(frame)),
  setMuted: muted => plugin.setMutedByJs(muted),
  setSpeaker: on => plugin.setSpeakerByJs(on),
  stop: () => plugin.stopByJs(),
})

const fromBase64 = (text: string) => Uint8Array.from(atob(text), char => char.charCodeAt(0)).buffer
const toBase64 = (bytes: ArrayBuffer) => btoa(String.fromCharCode(...new Uint8Array(bytes)))

class BrowserCallAudio implements CallAudio {
  private config!: CallAudioConfig
  private microphone?: Microphone
  private node?: AudioWorkletNode
  private loudness?: GainNode
  private muted = false
  private speaker = true
  private listener?: (level: number) => void

  initialize(config: CallAudioConfig) {
    this.config = config
    this.speaker = config.speaker
    return config.format === 'pcm'
  }

  onVolume(listener: (level: number) => void) {
    this.listener = listener
  }

  async start(onFrame: (frame: ArrayBuffer) => void, onError: (error: CallAudioError) => void) {
    const microphone = (this.microphone = new Microphone({
      ...this.config,
      delayMs: this.config.jitterMs,
      onFrame: (frame, level) => {
        onFrame(frame)
        this.listener?.(level)
      },
      onLost: () => onError({ code: 'MICROPHONE_LOST' }),
    }))
    microphone.setMuted(this.muted)
    this.node = await microphone.open()
    if (!this.node) return // the call ended while the microphone opened
    this.loudness = new GainNode(microphone.context)
    this.setSpeaker(this.speaker)
    this.node.connect(this.loudness).connect(microphone.context.destination)
  }

  feedPlayback(frame: ArrayBuffer) {
    this.node?.port.postMessage(frame)
  }

  setMuted(muted: boolean) {
    this.muted = muted
    this.microphone?.setMuted(muted)
  }

  /** A browser cannot route to the earpiece, so it lowers the volume instead. */
  setSpeaker(on: boolean) {
    this.speaker = on
    if (this.loudness) this.loudness.gain.value = on ? 1 : 0.25
  }

  stop() {
    this.microphone?.close()
  }
}
