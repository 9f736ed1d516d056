import encoderUrl from 'wasm-media-encoders/wasm/mp3?url'
import Mp3Worker from './mp3-worker.ts?worker'
import workerUrl from './mp3-worker.ts?worker&url'
import workletUrl from './call-worklet.ts?worker&url'
import { Microphone } from './microphone'
import type { EncoderSettings } from './mp3-worker'

interface RecordingOptions {
  bitrate?: EncoderSettings['bitrate']
  /** The input level, 0 to 1, about sixteen times a second. */
  onLevel(level: number): void
  /** The microphone is unavailable or was lost; the recording has stopped. */
  onError(error: unknown): void
}

/** The encoder answers at once, unless it is still being loaded; that may take as long as any request. */
const patienceMs = 30_000

let isPrepared = false

/** Puts what a recording loads into the browser's cache, so that recording also works without a connection. */
export async function prepareRecording() {
  if (isPrepared) return
  isPrepared = true
  try {
    await Promise.all(
      [encoderUrl, workerUrl, workletUrl].map(async url => (await fetch(url, { priority: 'low' })).blob()),
    )
  } catch {
    isPrepared = false
  }
}

/** Returns the mp3. Rejects if the encoder cannot be loaded; the next call tries again. */
export type Sound = () => Promise<Blob>

/** Records from construction until `stop` or `cancel`: mp3, 16 kHz, mono. */
export class Recording {
  private readonly microphone: Microphone
  private readonly frames: ArrayBuffer[] = []
  /** Undefined after a failure. */
  private encoder?: Worker

  constructor(private readonly options: RecordingOptions) {
    const { onLevel, onError } = options
    const fail = (error: unknown) => {
      if (this.microphone.isClosed) return
      this.cancel()
      onError(error)
    }
    this.encoder = this.startEncoder()
    this.microphone = new Microphone({
      sampleRate: 16_000,
      frameMs: 60,
      exclusive: true,
      onFrame: frame => {
        onLevel(loudness(new Int16Array(frame)))
        this.frames.push(frame)
        this.encoder?.postMessage(frame)
      },
      onLost: () => fail(new Error('the microphone was taken away')),
    })
    this.microphone.open().catch(fail)
  }

  private startEncoder(): Worker {
    const encoder = new Mp3Worker()
    encoder.onerror = () => (this.encoder = undefined)
    encoder.postMessage({ url: encoderUrl, bitrate: this.options.bitrate ?? 48 } satisfies EncoderSettings)
    for (const frame of this.frames) encoder.postMessage(frame)
    return encoder
  }

  /** Returns undefined if no audio was captured. */
  stop(): Sound | undefined {
    this.microphone.close()
    if (!this.frames.length) return this.cancel()
    let sound: Promise<Blob> | undefined
    return () =>
      (sound ??= this.encode().catch(error => {
        sound = undefined
        throw error
      }))
  }

  private async encode(): Promise<Blob> {
    const encoder = (this.encoder ??= this.startEncoder())
    try {
      return await new Promise<Blob>((resolve, reject) => {
        encoder.onmessage = ({ data }) => resolve(data)
        encoder.onerror = reject
        encoder.postMessage(undefined)
        setTimeout(reject, patienceMs, new Error('the encoder has not loaded'))
      })
    } finally {
      encoder.terminate()
      this.encoder = undefined
    }
  }

  cancel(): undefined {
    this.microphone.close()
    this.encoder?.terminate()
  }
}

/** 0 for silence (-35 dB), 1 for a loud voice (-10 dB). */
function loudness(samples: Int16Array): number {
  const power = samples.reduce((sum, sample) => sum + (sample / 32768) ** 2, 0) / samples.length
  return Math.min(1, Math.max(0, (10 * Math.log10(power + 1e-9) + 35) / 25))
}
