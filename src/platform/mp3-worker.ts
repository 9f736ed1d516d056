import { createEncoder } from 'wasm-media-encoders'
import encoderUrl from 'wasm-media-encoders/wasm/mp3?url'

/** kbit/s. */
export type Bitrate = 48 | 96

// A worker that encodes frames of 16-bit samples to mp3. The first message is the bit rate. An empty message ends
// the recording and is answered with the file. Messages are handled in order.
const pieces: Uint8Array<ArrayBuffer>[] = []
const keep = (piece: Uint8Array) => pieces.push(piece.slice()) // the encoder reuses its buffer

const opening = fetch(encoderUrl)
  .then(reply => reply.arrayBuffer())
  .then(bytes => createEncoder('audio/mpeg', bytes))

// Otherwise the page would wait for the file forever.
onunhandledrejection = ({ reason }) => reportError(reason)

onmessage = async ({ data }: MessageEvent<Bitrate | ArrayBuffer | undefined>) => {
  const encoder = await opening
  if (typeof data === 'number') return encoder.configure({ sampleRate: 16_000, channels: 1, bitrate: data })
  if (data) return keep(encoder.encode([Float32Array.from(new Int16Array(data), sample => sample / 32768)]))
  keep(encoder.finalize())
  postMessage(new Blob(pieces, { type: 'audio/mpeg' }))
}
