import type { VisionReply } from '@/api/modules/appChat'

const isRecord = (value: unknown): value is Record<string, unknown> => !!value && typeof value === 'object'

const firstOf = (record: Record<string, unknown>, fields: string) =>
  fields
    .split(' ')
    .map(field => record[field])
    .find(Boolean)

/** Empty when there is no text. */
export function extractVisionAnswer(reply: unknown): string {
  if (typeof reply === 'string') return reply.trim()
  if (!isRecord(reply)) return ''
  return extractVisionAnswer(
    firstOf(reply, 'response text content answer result replyText reply description message'),
  )
}

/** Undefined when the audio is missing or unreadable. */
export const extractVisionSound = (reply: VisionReply) =>
  isRecord(reply)
    ? decodeVisionAudioFrame(firstOf(reply, 'replyAudioFrame audioFrame reply_audio_frame audio_frame'))
    : undefined

/** Accepts a number array, base64, a data URL, or an object that contains one. */
function decodeVisionAudioFrame(value: unknown): Uint8Array<ArrayBuffer> | undefined {
  if (Array.isArray(value)) return Uint8Array.from(value)
  if (isRecord(value)) return decodeVisionAudioFrame(firstOf(value, 'data bytes value'))
  if (typeof value !== 'string') return undefined
  const text = value.replace(/^\s*data:.*,/is, '').replace(/\s/g, '')
  return text.startsWith('[') ? decodeList(text) : decodeBase64ToBytes(text)
}

function decodeList(text: string) {
  try {
    return Uint8Array.from(JSON.parse(text))
  } catch {
    return undefined
  }
}

/** Standard or URL-safe, with or without padding. */
function decodeBase64ToBytes(text: string): Uint8Array<ArrayBuffer> | undefined {
  const plain = text.replaceAll('-', '+').replaceAll('_', '/').replace(/=+$/, '')
  try {
    const bytes = Uint8Array.from(atob(plain), letter => letter.charCodeAt(0))
    return bytes.length ? bytes : undefined
  } catch {
    return undefined
  }
}
