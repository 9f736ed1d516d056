import { createMp3Encoder } from 'wasm-media-encoders'
import { findAgent, type Agent } from '../agents'
import type { State } from '../state'
import { findVoice } from '../voices/slots'

/** The same as in the app's recorder and its calls. */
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
  a: 'a',
  e: 'e',
  i: 'i',
  o: 'o',
  u: 'u',
  y: 'i',
  а: 'a',
  е: 'e',
  ё: 'o',
  и: 'i',
  о: 'o',
  у: 'u',
  ы: 'ə',
  э: 'e',
  ю: 'u',
  я: 'a',
}

/** How a voice sounds. All but the pitch are factors, 1 by default. */
export interface Timbre {
  /** The mean frequency in Hz. */
  pitch: number
  speed?: number
  volume?: number
  /** How far the melody moves from one syllable to the next. */
  lilt?: number
}

interface Beat {
  /** Seconds. */
  length: number
  /** None while silent. */
  vowel?: number[]
  /** The syllable's onset: hummed, breathed or with the lips closed. */
  onset?: { voice: number; air: number }
  rises?: boolean
}
const onsets = [
  { voice: 0.32, air: 0.1 },
  { voice: 0.1, air: 1 },
  { voice: 0.06, air: 0.1 },
]

/** One beat per syllable, and a pause at each punctuation mark. */
function beatsOf(text: string): Beat[] {
  const beats: Beat[] = []
  const parts = text
    .toLowerCase()
    .matchAll(
      /[\p{sc=Han}\p{sc=Hangul}]|[\p{sc=Hiragana}\p{sc=Katakana}ー]|[aeiouyаеёиоуыэюя]+|\d|[，、。！？；：,.!?;:…—]+/gu,
    )
  const all = Object.values(vowels)
  for (const [part] of parts) {
    const length = /\p{sc=Han}|\d/u.test(part) ? 0.18 : 0.15
    const code = part.charCodeAt(0) + beats.length
    if (/[\p{L}\d]/u.test(part))
      beats.push({
        length,
        vowel: vowels[vowelOf[part[0]]] ?? all[code % all.length],
        onset: onsets[code % onsets.length],
      })
    else beats.push({ length: /[。.!?！？…]/.test(part) ? 0.28 : 0.16 })
  }
  const spoken = beats.filter(beat => beat.vowel)
  const last = spoken.at(-1) ?? { length: 0 }
  last.length *= 1.5
  last.rises = /[?？]\s*$/.test(text)
  return spoken.length ? beats : [{ length: 0.4, vowel: vowels.ə }] // text without words becomes a hum
}

/** Samples between two updates of the formants: 5 ms. */
const step = 80

interface Mouth {
  /** Hz. */
  tone: number
  formants: number[]
  voice: number
  air: number
}

/** The voice's parameters over time, smoothed so that one syllable flows into the next. */
function* movement(beats: Beat[], { pitch, speed = 1, lilt = 1 }: Timbre): Generator<Mouth> {
  const total = beats.reduce((sum, beat) => sum + beat.length, 0)
  const throat = pitch < 160 ? 0.9 : 1.06 // a deeper voice has a longer one
  const mouth = { tone: pitch, formants: murmur, voice: 0, air: 0 }
  let now = 0
  for (const [index, { length, vowel, onset, rises }] of [...beats, { length: 0.25 } as Beat].entries()) {
    const steps = Math.round((length * sampleRate) / step / speed)
    for (let n = 0; n < steps; n++, now += (step * speed) / sampleRate) {
      const into = n / steps
      const opening = onset && into < 0.28
      const target = vowel ? (opening ? onset : { voice: 1 - 0.4 * into, air: 0.25 }) : { voice: 0, air: 0 }
      mouth.voice += (target.voice - mouth.voice) * (vowel ? 0.3 : 0.1)
      mouth.air += (target.air - mouth.air) * 0.2
      const shape = opening || !vowel ? murmur : vowel
      mouth.formants = mouth.formants.map((f, i) => f + (shape[i] * throat - f) * 0.16)

      const melody = 1.1 - 0.2 * Math.min(1, now / total) + (vowel ? 0.08 * lilt * Math.sin(index * 2.4) : 0)
      const quiver = 1 + 0.006 * Math.sin(now * 33) + 0.004 * Math.sin(now * 13.7)
      mouth.tone += (pitch * melody * quiver * (rises ? 1 + 0.3 * into : 1) - mouth.tone) * 0.09
      yield { ...mouth }
    }
  }
}

/**
 * Speaks a sentence in a soft voice without words: vowels over a falling melody, as long as the sentence needs.
 * A number stands for a voice with just that pitch.
 */
export function speak(text: string, speaker: Timbre | number): Float32Array {
  const timbre = typeof speaker === 'number' ? { pitch: speaker } : speaker
  const mouths = [...movement(beatsOf(text), timbre)]
  const samples = new Float32Array(mouths.length * step)
  let phase = 0
  let breath = 0
  let noise = 1
  let at = 0
  let gains = new Float32Array(40)
  for (const { tone, formants, voice, air } of mouths) {
    const before = gains
    gains = before.map((_, k) => (tone * (k + 1) < 4200 ? voice * overtone(k + 1, tone, formants) : 0))
    const count = Math.min(gains.length, Math.ceil(4400 / tone))
    for (let i = 0; i < step; i++) {
      phase = (phase + (2 * Math.PI * tone) / sampleRate) % (2 * Math.PI)
      const twice = 2 * Math.cos(phase)
      let previous = 0
      let wave = Math.sin(phase)
      let sum = 0
      for (let k = 0; k < count; k++) {
        sum += wave * (before[k] + ((gains[k] - before[k]) * i) / step)
        const next = twice * wave - previous // the next harmonic
        previous = wave
        wave = next
      }
      noise = (noise * 16807) % 2147483647
      breath += (noise / 2147483647 - 0.5 - breath) * 0.5
      samples[at++] = sum + breath * air * 0.12
    }
  }
  return inRoom(samples, timbre.volume)
}

function overtone(n: number, tone: number, [f1, f2, f3]: number[]): number {
  const f = n * tone
  const shape = resonance(f, f1, 90) + 0.5 * resonance(f, f2, 130) + 0.22 * resonance(f, f3, 200) + 0.03
  return shape / n ** 0.75
}

const resonance = (f: number, centre: number, width: number) => 1 / (1 + ((f - centre) / width) ** 2)

/** Adds reverb and normalises the volume. */
function inRoom(samples: Float32Array<ArrayBuffer>, volume = 1) {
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
  return samples.map((value, i) => (value / peak) * 0.45 * volume * Math.min(1, i / 160, (end - i) / 800))
}

let encoder: ReturnType<typeof createMp3Encoder> | undefined

export async function toMp3(samples: Float32Array): Promise<Uint8Array<ArrayBuffer>> {
  const mp3 = await (encoder ??= createMp3Encoder())
  mp3.configure({ sampleRate, channels: 1, bitrate: 48 })
  // The encoder reuses its output buffer.
  const body = mp3.encode([samples]).slice()
  return new Uint8Array(Buffer.concat([body, mp3.finalize()]))
}

/** Mean pitch in Hz of the sample dolls, until a voice is chosen for them. */
const voices: Record<string, number> = { 2001: 226, 2002: 176, 3003: 118, 2004: 208, 2005: 250 }

/** The voice chosen on the role page. Without one, an adopted doll has the voice of its original. */
export function voiceOf(scope: { state: State }, { agentId, oriId, config }: Agent): Timbre {
  const chosen = findVoice(scope, config?.ttsVoiceId)?.timbre
  if (chosen) return chosen
  const original = findAgent(scope, oriId)
  return original ? voiceOf(scope, original) : { pitch: voices[agentId] ?? 170 + (Number(agentId) % 8) * 11 }
}

export const soundOf = (scope: { state: State }, agent: Agent, text: string) =>
  toMp3(speak(text, voiceOf(scope, agent)))
