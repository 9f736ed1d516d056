import { createMp3Encoder } from 'wasm-media-encoders'

/** Samples a second, as the app's recorder and its calls have it. */
export const sampleRate = 16_000

/** First three formants in Hz. */
const vowels = {
  a: [800, 1250, 2750],
  e: [520, 1800, 2600],
  i: [340, 2200, 2900],
  o: [540, 950, 2650],
  u: [380, 900, 2500],
  ə: [560, 1450, 2600],
}
/** A closed mouth between two syllables. */
const murmur = [280, 1050, 2300]
const vowelOf: Record<string, keyof typeof vowels> = {
  ...{ a: 'a', e: 'e', i: 'i', o: 'o', u: 'u', y: 'i' },
  ...{ а: 'a', е: 'e', ё: 'o', и: 'i', о: 'o', у: 'u', ы: 'ə', э: 'e', ю: 'u', я: 'a' },
}

interface Beat {
  /** Seconds. */
  length: number
  /** None while silent. */
  vowel?: number[]
  rises?: boolean
}

/** One beat a syllable, and one a breath where the text has a mark. */
function beatsOf(text: string): Beat[] {
  const beats: Beat[] = []
  const parts = text
    .toLowerCase()
    .matchAll(
      /[\p{sc=Han}\p{sc=Hangul}]|[\p{sc=Hiragana}\p{sc=Katakana}ー]|[aeiouyаеёиоуыэюя]+|\d|[^\s\p{L}\d'"]+/gu,
    )
  const all = Object.values(vowels)
  for (const [part] of parts) {
    const length = /\p{sc=Han}|\d/u.test(part) ? 0.2 : /\p{sc=Hangul}/u.test(part) ? 0.17 : 0.145
    if (/[\p{L}\d]/u.test(part))
      beats.push({ length, vowel: vowels[vowelOf[part[0]]] ?? all[part.charCodeAt(0) % all.length] })
    else beats.push({ length: /[。.!?！？…]/.test(part) ? 0.3 : 0.17 })
  }
  const spoken = beats.filter(beat => beat.vowel)
  const last = spoken.at(-1) ?? { length: 0 }
  last.length *= 1.5
  last.rises = /[?？]\s*$/.test(text)
  return spoken.length ? beats : [{ length: 0.4, vowel: vowels.ə }] // a smile without a word is a hum
}

/**
 * Speaks a sentence in a soft voice without words: vowels over a falling melody, as long as the sentence needs.
 * `pitch` is the voice's middle in Hz.
 */
export function speak(text: string, pitch: number): Float32Array {
  const beats = beatsOf(text)
  const total = beats.reduce((sum, beat) => sum + beat.length, 0.25)
  const samples = new Float32Array(Math.ceil(total * sampleRate))
  const size = pitch < 160 ? 0.9 : 1.06 // a deeper voice has a longer throat
  const step = 80 // 5 ms between two looks at the score

  let [f1, f2, f3] = murmur
  let loud = 0
  let tone = pitch
  let phase = 0
  let air = 0
  let seed = 1
  let beat = 0
  let beatEnd = beats[0].length
  let gains = new Float32Array(40)

  for (let start = 0; start < samples.length; start += step) {
    const now = start / sampleRate
    while (beat < beats.length && now >= beatEnd) beatEnd += beats[++beat]?.length ?? 0
    const { vowel, length = 1, rises } = beats[beat] ?? {}
    const into = beat < beats.length ? 1 - (beatEnd - now) / length : 1
    const closed = into < 0.2
    const aim = closed || !vowel ? murmur : vowel
    const glide = 0.14
    f1 += (aim[0] * size - f1) * glide
    f2 += (aim[1] * size - f2) * glide
    f3 += (aim[2] * size - f3) * glide
    loud += ((!vowel ? 0 : closed ? 0.35 : 1 - 0.35 * into) - loud) * (vowel ? 0.16 : 0.09)

    const fall = 1.1 - 0.2 * Math.min(1, now / total)
    const accent = vowel ? 1 + 0.07 * Math.sin(beat * 2.4 + vowel[0]) : 1
    const ending = rises ? 1 + 0.3 * into : 1
    const quiver = 1 + 0.006 * Math.sin(now * 33) + 0.004 * Math.sin(now * 13.7)
    tone += (pitch * fall * accent * ending * quiver - tone) * 0.09

    const count = Math.min(gains.length, Math.floor(4200 / tone))
    const before = gains
    gains = new Float32Array(before.length)
    for (let k = 0; k < count; k++) {
      const f = tone * (k + 1)
      const shape = resonance(f, f1, 90) + 0.5 * resonance(f, f2, 130) + 0.22 * resonance(f, f3, 200) + 0.03
      gains[k] = (loud * shape) / (k + 1) ** 0.75
    }
    for (let i = 0; i < step && start + i < samples.length; i++) {
      phase = (phase + (2 * Math.PI * tone) / sampleRate) % (2 * Math.PI)
      const twice = 2 * Math.cos(phase)
      let [previous, wave, sum] = [0, Math.sin(phase), 0]
      for (let k = 0; k < gains.length; k++) {
        sum += wave * (before[k] + ((gains[k] - before[k]) * i) / step)
        ;[previous, wave] = [wave, twice * wave - previous]
      }
      seed = (seed * 16807) % 2147483647
      air += ((seed / 2147483647 - 0.5) * loud - air) * 0.5
      samples[start + i] = sum + air * 0.06
    }
  }
  return inRoom(samples)
}

const resonance = (f: number, centre: number, width: number) => 1 / (1 + ((f - centre) / width) ** 2)

/** A few soft echoes, and an even loudness. */
function inRoom(samples: Float32Array<ArrayBuffer>) {
  for (const [delay, gain] of [
    [0.023, 0.16],
    [0.041, 0.12],
    [0.067, 0.08],
  ]) {
    const back = Math.round(delay * sampleRate)
    for (let i = back; i < samples.length; i++) samples[i] += samples[i - back] * gain
  }
  const peak = samples.reduce((most, value) => Math.max(most, Math.abs(value)), 0.001)
  const end = samples.length
  return samples.map((value, i) => (value / peak) * 0.45 * Math.min(1, i / 160, (end - i) / 800))
}

export async function toMp3(samples: Float32Array): Promise<Uint8Array<ArrayBuffer>> {
  const encoder = await createMp3Encoder()
  encoder.configure({ sampleRate, channels: 1, bitrate: 48 })
  // What the encoder gives is only valid until the next call.
  const body = encoder.encode([samples]).slice()
  return new Uint8Array(Buffer.concat([body, encoder.finalize()]))
}

const voices: Record<string, number> = { 2001: 226, 2002: 176, 2003: 118, 2004: 208, 2005: 250 }

/** The middle of a doll's voice in Hz. */
export const voiceOf = (agentId: string): number => voices[agentId] ?? 170 + (Number(agentId) % 8) * 11
