// An audio worklet: it runs on the audio thread, where the page cannot block it.
declare class AudioWorkletProcessor {
  readonly port: MessagePort
}
declare function registerProcessor(name: string, processor: unknown): void

interface Options {
  /** In samples. */
  frameLength: number
  /** The playback delay after a silence, in samples. */
  delay: number
}

/** Splits the microphone's input into frames of 16-bit samples, and plays received frames without gaps. */
class CallProcessor extends AudioWorkletProcessor {
  private readonly options: Options
  private readonly received: Int16Array[] = []
  private frame: Int16Array
  private filled = 0
  private played = 0
  private wait = 0
  private loudness = 0

  constructor({ processorOptions }: { processorOptions: Options }) {
    super()
    this.options = processorOptions
    this.frame = new Int16Array(processorOptions.frameLength)
    this.port.onmessage = ({ data }: MessageEvent<ArrayBuffer>) => {
      if (data.byteLength < 2) return
      if (!this.received.length) this.wait = this.options.delay
      this.received.push(new Int16Array(data, 0, data.byteLength >> 1))
    }
  }

  process([[microphone]]: Float32Array[][], [[speaker]]: Float32Array[][]): boolean {
    this.play(speaker)
    for (const sample of microphone ?? []) {
      this.frame[this.filled++] = Math.max(-1, Math.min(1, sample)) * 32767
      if (this.filled === this.frame.length) this.send()
    }
    return true
  }

  private play(speaker: Float32Array) {
    if (this.wait > 0) {
      this.wait -= speaker.length
      return
    }
    for (let i = 0; i < speaker.length && this.received.length; i++) {
      const [frame] = this.received
      speaker[i] = frame[this.played++] / 32768
      this.loudness = Math.max(this.loudness, Math.abs(speaker[i]))
      if (this.played < frame.length) continue
      this.received.shift()
      this.played = 0
    }
  }

  private send() {
    const { buffer } = this.frame
    this.port.postMessage({ frame: buffer, level: this.loudness }, [buffer])
    this.frame = new Int16Array(this.options.frameLength)
    this.filled = 0
    this.loudness = 0
  }
}
registerProcessor('call', CallProcessor)

export {}
