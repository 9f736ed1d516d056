import { callPlugin, type CallAudioConfig, type CallAudioError, type VoiceCallPlugin } from './voice-call'
import workletUrl from './call-worklet.ts?worker&url'

/** Both ways of a call's sound; one object a call. A frame is `frameMs` of raw sound. */
export interface CallAudio {
  /** False where this sound cannot be had. */
  initialize(config: CallAudioConfig): boolean | Promise<boolean>
  /** How loud the doll is heard, 0 to 1. */
  onVolume(listener: (level: number) => void): void
  /** What the phone reports of the call: "reconnecting", "in_call", "ended" … */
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
  private context?: AudioContext
  private microphone?: MediaStream
  private worklet?: AudioWorkletNode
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
    const { sampleRate, channels, aec, frameMs, jitterMs } = this.config
    const context = (this.context = new AudioContext({ sampleRate }))
    await context.audioWorklet.addModule(workletUrl)
    const microphone = await navigator.mediaDevices.getUserMedia({
      audio: { echoCancellation: aec, noiseSuppression: true, autoGainControl: true, channelCount: channels },
    })
    this.microphone = microphone
    if (context.state === 'closed') return this.stop() // the call ended while the microphone opened
    this.setMuted(this.muted)
    for (const track of microphone.getTracks()) track.onended = () => onError({ code: 'MICROPHONE_LOST' })

    this.worklet = new AudioWorkletNode(context, 'call', {
      outputChannelCount: [1],
      channelCount: 1,
      channelCountMode: 'explicit',
      processorOptions: { frameLength: (sampleRate * frameMs) / 1000, delay: (sampleRate * jitterMs) / 1000 },
    })
    this.worklet.port.onmessage = ({ data: { frame, level } }) => {
      onFrame(frame)
      this.listener?.(level)
    }
    this.loudness = new GainNode(context)
    this.setSpeaker(this.speaker)
    context.createMediaStreamSource(microphone).connect(this.worklet).connect(this.loudness)
    this.loudness.connect(context.destination)
    // With an open microphone a browser plays at once; one that does not waits for the next tap.
    const resume = () => void context.resume().catch(() => {})
    resume()
    addEventListener('pointerdown', resume, { once: true })
  }

  feedPlayback(frame: ArrayBuffer) {
    this.worklet?.port.postMessage(frame)
  }

  setMuted(muted: boolean) {
    this.muted = muted
    for (const track of this.microphone?.getTracks() ?? []) track.enabled = !muted
  }

  /** A browser cannot choose the earpiece; it plays as softly as one. */
  setSpeaker(on: boolean) {
    this.speaker = on
    if (this.loudness) this.loudness.gain.value = on ? 1 : 0.25
  }

  stop() {
    for (const track of this.microphone?.getTracks() ?? []) track.stop()
    if (this.context?.state !== 'closed') void this.context?.close()
  }
}
