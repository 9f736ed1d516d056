import type { Id } from '@/api/call'
import type { ModelRecord, VoiceRecord } from '@/api/modules/model'
import { formatConsumeMultiplier } from '@/utils/format/numbers'
import { isOn } from '@/utils/format/values'

/** An entry of a list of choices. */
export interface Option {
  id: string
  text: string
  isPlusOnly?: boolean
  /** "x1.5" for a model that uses more or less of the quota. */
  multiplier?: string
}

export interface ModelOption extends Option {
  code: string
}

export interface VoiceOption extends Option {
  demoUrl?: string
  language?: string
}

export const idText = (id?: Id | null): string => String(id ?? '')

const bySort = (a: ModelRecord | VoiceRecord, b: ModelRecord | VoiceRecord) =>
  (Number(a.sort) || 0) - (Number(b.sort) || 0)

const isPlusOnly = (record: ModelRecord | VoiceRecord) => isOn(record.isPlusOnly || record.is_plus_only)

/** Records with the same id become one option, with the place of the first and the fields of the last. */
export const toModelOptions = (records: ModelRecord[]): ModelOption[] =>
  [...new Map(records.map(record => [idText(record.id), record])).values()].sort(bySort).map(record => ({
    id: idText(record.id),
    text: record.modelName ?? '',
    code: record.modelCode || record.model_code || '',
    isPlusOnly: isPlusOnly(record),
    multiplier: formatConsumeMultiplier(record.consumeMultiplier ?? record.consume_multiplier),
  }))

export const toVoiceOptions = (records: VoiceRecord[]): VoiceOption[] =>
  [...records].sort(bySort).map(record => ({
    id: idText(record.id),
    text: record.name ?? '',
    isPlusOnly: isPlusOnly(record),
    demoUrl: record.voiceDemo ?? '',
    language: [record.languages || record.languageType || record.language_type || ''].flat().join(' '),
  }))

export function searchVoices(voices: VoiceOption[], search: string): VoiceOption[] {
  const query = search.trim().toLowerCase()
  return voices.filter(({ text, language = '' }) =>
    [text, language].some(field => field.toLowerCase().includes(query)),
  )
}
