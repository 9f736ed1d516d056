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

/** Records from construction until `stop` or `cancel`: mp3, 16 kHz, mono. */
export class Recording {
  private readonly encoder = new Mp3Worker()
  private readonly microphone: Microphone
  private isEmpty = true

  constructor({ bitrate = 48, onLevel, onError }: RecordingOptions) {
    const fail = (error: unknown) => {
      if (this.microphone.isClosed) return
      this.cancel()
      onError(error)
    }
    this.encoder.onerror = fail
    this.encoder.postMessage({ url: encoderUrl, bitrate } satisfies EncoderSettings)
    this.microphone = new Microphone({
      sampleRate: 16_000,
      frameMs: 60,
      exclusive: true,
      onFrame: frame => {
        onLevel(loudness(new Int16Array(frame)))
        this.encoder.postMessage(frame, [frame])
        this.isEmpty = false
      },
      onLost: () => fail(new Error('the microphone was taken away')),
    })
    this.microphone.open().catch(fail)
  }

  /** Returns the recording, or undefined if no audio was captured. Rejects if the encoder cannot be loaded. */
  async stop(): Promise<Blob | undefined> {
    this.microphone.close()
    try {
      if (this.isEmpty) return undefined
      return await new Promise<Blob>((resolve, reject) => {
        this.encoder.onmessage = ({ data }) => resolve(data)
        this.encoder.onerror = reject
        this.encoder.postMessage(undefined)
        setTimeout(reject, patienceMs, new Error('the encoder has not loaded'))
      })
    } finally {
      this.encoder.terminate()
    }
  }

  cancel() {
    this.microphone.close()
    this.encoder.terminate()
  }
}

/** 0 for silence (-35 dB), 1 for a loud voice (-10 dB). */
function loudness(samples: Int16Array): number {
  const power = samples.reduce((sum, sample) => sum + (sample / 32768) ** 2, 0) / samples.length
  return Math.min(1, Math.max(0, (10 * Math.log10(power + 1e-9) + 35) / 25))
}
