import { createEncoder, type WasmMediaEncoder } from 'wasm-media-encoders'

export interface EncoderSettings {
  /** The encoder's WebAssembly file. */
  url: string
  /** kbit/s. */
  bitrate: 48 | 96
}

// A worker that encodes frames of 16-bit samples to mp3. The first message has the settings. An empty message ends
// the recording and is answered with the file. Messages are handled in order.
const pieces: Uint8Array<ArrayBuffer>[] = []
const keep = (piece: Uint8Array) => pieces.push(piece.slice()) // the encoder reuses its buffer

let opening: Promise<WasmMediaEncoder<'audio/mpeg'>>

async function openEncoder({ url, bitrate }: EncoderSettings) {
  const reply = await fetch(url)
  const encoder = await createEncoder('audio/mpeg', await reply.arrayBuffer())
  encoder.configure({ sampleRate: 16_000, channels: 1, bitrate })
  return encoder
}

// Otherwise the page would wait for the file forever.
onunhandledrejection = ({ reason }) => reportError(reason)

onmessage = async ({ data }: MessageEvent<EncoderSettings | ArrayBuffer | undefined>) => {
  if (data && 'url' in data) return void (opening = openEncoder(data))
  const encoder = await opening
  if (data) return keep(encoder.encode([Float32Array.from(new Int16Array(data), sample => sample / 32768)]))
  keep(encoder.finalize())
  postMessage(new Blob(pieces, { type: 'audio/mpeg' }))
}
