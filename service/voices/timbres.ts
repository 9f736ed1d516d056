import { createHash } from 'node:crypto'
import type { SpeechSettings } from '../../src/api/modules/voice-studio'
import type { Timbre } from '../chat/voice'

/** A number from 0 to 1 that is the same for the same content. */
const fingerprint = (content: string | Uint8Array) =>
  createHash('sha1').update(content).digest().readUInt16BE() / 0xffff

/** The audio is not analysed: each recording just gets a voice of its own. */
export const clonedTimbre = (audio: Uint8Array): Timbre => ({
  pitch: Math.round(150 + 130 * fingerprint(audio)),
  lilt: 1.3,
})

const pitchWords: [RegExp, number][] = [
  [/男孩|少年|\bboy/i, 170],
  [/男|叔|\b(man|male)\b/i, 120],
  [/姐|低沉|\b(deep|low)\b/i, 185],
  [/童|甜|child|sweet/i, 275],
]

/** Follows a few keywords of the description. Each `version` differs a little. */
export const designedTimbre = (prompt: string, version: number): Timbre => ({
  pitch: Math.round(
    (pitchWords.find(([words]) => words.test(prompt))?.[1] ?? 220) *
      (0.92 + 0.16 * fingerprint(prompt + version)),
  ),
  speed: /慢|慵懒|slow/i.test(prompt) ? 0.85 : /快|fast|quick/i.test(prompt) ? 1.15 : 1,
})

const lilts: Record<string, number> = {
  happy: 1.7,
  neutral: 0.5,
  sad: 0.2,
  angry: 1.4,
  fearful: 2.1,
  surprised: 2.6,
  disgusted: 0.7,
}

/** `weight` is a percentage. */
export function mixedTimbre(
  parts: { timbre: Timbre; weight: number }[],
  { speed, volume, pitch, emotion }: SpeechSettings,
): Timbre {
  const mean = parts.reduce((sum, { timbre, weight }) => sum + (timbre.pitch * weight) / 100, 0)
  return { pitch: Math.round(mean * 2 ** (pitch / 12)), speed, volume, lilt: lilts[emotion] }
}
