import { clamp } from '@vueuse/core'
import type { CloneDetail, MixMode, MixPayload, MixVoice, SpeechSettings } from '@/api/modules/voice-studio'
import { t } from '@/texts'
import { parseJson, readList, readNumber } from '@/utils/format/values'

/** The form holds an option's `value`; the service is only ever told its `code`. */
export interface MixVoiceOption {
  value: string
  code: string
  text: string
  voiceDemo: string
}

export interface MixRow {
  /** An option's value, or empty. */
  voiceId: string
  weight: number
}

export interface MixForm extends SpeechSettings {
  name: string
  mode: MixMode
  singleVoice: string
  rows: MixRow[]
}

export const emptyRow = (): MixRow => ({ voiceId: '', weight: 50 })

export const emptyForm = (name = ''): MixForm => ({
  name,
  mode: 'mix',
  singleVoice: '',
  rows: [emptyRow()],
  speed: 1,
  volume: 1,
  pitch: 0,
  emotion: 'auto',
})

export const toOptions = (voices: MixVoice[]): MixVoiceOption[] =>
  [...voices]
    .sort((a, b) => readNumber(a.sort) - readNumber(b.sort))
    .map(voice => ({
      value: String(voice.id),
      code: String(voice.voiceId || voice.ttsVoice || voice.voiceCode || voice.id),
      text: voice.name || t('sound.mixPage.unnamedVoice'),
      voiceDemo: voice.voiceDemo ?? '',
    }))

/** Whole percentages that add up to 100, by largest remainder. Weights that are all 0 share equally. */
export function mixPercents(weights: number[]): number[] {
  const counted = weights.some(weight => weight > 0) ? weights : weights.map(() => 1)
  const total = counted.reduce((sum, weight) => sum + weight, 0)
  const shares = counted.map(weight => ({
    percent: Math.floor((weight * 100) / total),
    rest: (weight * 100) % total,
  }))
  const missing = shares.reduce((left, { percent }) => left - percent, 100)
  for (const share of [...shares].sort((a, b) => b.rest - a.rest).slice(0, missing)) share.percent++
  return shares.map(({ percent }) => percent)
}

/** The rows that have a voice, with their percentages as weights. */
export function sharesOf(rows: MixRow[]): MixRow[] {
  const filled = rows.filter(row => row.voiceId)
  const percents = mixPercents(filled.map(row => row.weight))
  return filled.map(({ voiceId }, index) => ({ voiceId, weight: percents[index] }))
}

export function buildPayload(id: string, form: MixForm, options: MixVoiceOption[]): MixPayload {
  const codeOf = (value: string) => options.find(option => option.value === value)?.code ?? value
  const isSingle = form.mode === 'single'
  return {
    id: id || null,
    name: form.name.trim(),
    mode: form.mode,
    voiceId: isSingle ? codeOf(form.singleVoice) : '',
    timbreWeights: isSingle
      ? []
      : sharesOf(form.rows).map(({ voiceId, weight }) => ({ voiceId: codeOf(voiceId), weight })),
    speed: Number(form.speed.toFixed(2)),
    volume: Number(form.volume.toFixed(1)),
    pitch: Math.round(form.pitch),
    emotion: form.emotion,
  }
}

/** Voices that are no longer offered drop out. */
export function readSavedMix(saved: CloneDetail, options: MixVoiceOption[], name = ''): MixForm {
  const valueOf = (code: unknown) => options.find(option => option.code === String(code))?.value ?? ''
  const form = emptyForm(saved.name || name)
  for (const key of ['speed', 'volume', 'pitch'] as const) form[key] = readNumber(saved[key] ?? form[key])
  form.emotion = saved.emotion || form.emotion
  if (saved.voiceMode === 'single') return { ...form, mode: 'single', singleVoice: valueOf(saved.voiceId) }

  const sent = saved.timbreWeights
  const rows = readList(
    typeof sent === 'string' ? (parseJson(sent) as Exclude<typeof saved.timbreWeights, string>) : sent,
  )
    .map(item => ({
      voiceId: valueOf(item.voice_id || item.voiceId),
      weight: clamp(readNumber(item.weight ?? 50), 0, 100),
    }))
    .filter(row => row.voiceId)
  return rows.length ? { ...form, rows } : form
}
