import { createEncoder } from 'wasm-media-encoders'
import encoderUrl from 'wasm-media-encoders/wasm/mp3?url'

// Runs beside the page: it turns frames of 16-bit samples into mp3, and gives the file when it is asked for nothing
// more. Every step waits for the one before.
const pieces: Uint8Array<ArrayBuffer>[] = []
const keep = (piece: Uint8Array) => pieces.push(piece.slice()) // the encoder overwrites what it has given

const opening = fetch(encoderUrl)
  .then(reply => reply.arrayBuffer())
  .then(bytes => createEncoder('audio/mpeg', bytes))
  .then(encoder => {
    encoder.configure({ sampleRate: 16_000, channels: 1, bitrate: 48 })
    return encoder
  })

// Else the page would wait for a file that never comes.
onunhandledrejection = ({ reason }) => reportError(reason)

onmessage = async ({ data }: MessageEvent<ArrayBuffer | undefined>) => {
  const encoder = await opening
  if (data) return keep(encoder.encode([Float32Array.from(new Int16Array(data), sample => sample / 32768)]))
  keep(encoder.finalize())
  postMessage(new Blob(pieces, { type: 'audio/mpeg' }))
}
