import { startSilence } from './audio-focus'
import workletUrl from './call-worklet.ts?worker&url'

export interface MicrophoneOptions {
  sampleRate: number
  frameMs: number
  /** The playback delay for audio that is sent to `node`. */
  delayMs?: number
  channels?: number
  /** Echo cancellation, without which the microphone picks up what the app plays. */
  aec?: boolean
  /** Silences the app while the microphone is open. */
  exclusive?: boolean
  /** 16-bit samples, and the level of what `node` played meanwhile. */
  onFrame(frame: ArrayBuffer, playedLevel: number): void
  /** The system or another app took the microphone. */
  onLost(): void
}

/** The browser's microphone. `close` releases it, also while it is still opening. */
export class Microphone {
  readonly context: AudioContext
  isClosed = false
  private stream?: MediaStream
  private port?: MessagePort
  private muted = false
  private readonly endSilence?: () => void
  private readonly resume = () => void this.context.resume().catch(() => {})

  constructor(private readonly options: MicrophoneOptions) {
    this.context = new AudioContext({ sampleRate: options.sampleRate })
    if (options.exclusive) this.endSilence = startSilence()
  }

  /** Returns the worklet node, or undefined if the microphone was closed meanwhile. */
  async open(): Promise<AudioWorkletNode | undefined> {
    const { channels = 1, aec = true } = this.options
    const audio = {
      echoCancellation: aec,
      noiseSuppression: true,
      autoGainControl: true,
      channelCount: channels,
    }
    const opening = navigator.mediaDevices.getUserMedia({ audio }).then(stream => {
      this.stream = stream
      if (this.isClosed) return this.close()
      this.setMuted(this.muted)
      for (const track of stream.getTracks()) track.onended = this.options.onLost
    })
    await Promise.all([opening, this.context.audioWorklet.addModule(workletUrl)])
    return this.isClosed ? undefined : this.listen()
  }

  private listen(): AudioWorkletNode {
    const { context, options } = this
    const samples = (ms: number) => (options.sampleRate * ms) / 1000
    const node = new AudioWorkletNode(context, 'call', {
      outputChannelCount: [1],
      channelCount: 1,
      channelCountMode: 'explicit',
      processorOptions: { frameLength: samples(options.frameMs), delay: samples(options.delayMs ?? 0) },
    })
    this.port = node.port
    node.port.onmessage = ({ data: { frame, level } }) => options.onFrame(frame, level)
    context.createMediaStreamSource(this.stream!).connect(node)
    // Most browsers allow playback while the microphone is open; the others wait for the next tap.
    this.resume()
    addEventListener('pointerdown', this.resume, { once: true })
    return node
  }

  setMuted(muted: boolean) {
    this.muted = muted
    for (const track of this.stream?.getTracks() ?? []) track.enabled = !muted
  }

  close() {
    // The browser may keep an ended track and a closed port, and their listeners would keep the whole call.
    for (const track of this.stream?.getTracks() ?? []) {
      track.onended = null
      track.stop()
    }
    if (this.port) this.port.onmessage = null
    this.port?.close()
    removeEventListener('pointerdown', this.resume)
    this.endSilence?.()
    if (!this.isClosed) void this.context.close()
    this.isClosed = true
  }
}
