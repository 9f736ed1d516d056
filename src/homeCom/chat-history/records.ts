import type { ChatHistoryRecord } from '@/api/modules/agent'
import { readableHistoryText } from '@/features/conversation/history-text'
import { t, texts } from '@/texts'
import { escapeRegExp } from '@/utils/format/text'
import { daysBetween, formatClock, formatDateTime, parseTime } from '@/utils/format/time'
import { parseJson, readObject } from '@/utils/format/values'

const imageFields = ['imageData', 'imageUrl', 'image', 'picture']
const dividerPause = 60_000

/** The first of an object's named fields that holds more than blanks. */
export function firstTextField(source: unknown, fields: string[]): string {
  const record = readObject(source)
  const values = fields.map(field => record[field])
  return values.find((value): value is string => typeof value === 'string' && !!value.trim()) ?? ''
}

export function extractMessageText(record: ChatHistoryRecord): string {
  const { content } = record
  const text = firstTextField(content, ['content', 'text', 'question']) || firstTextField(record, ['text'])
  // Gifts and gestures also begin with a bracket, so only real JSON counts as data.
  const isData = typeof content !== 'string' || (/^\s*[{[]/.test(content) && parseJson(content) !== undefined)
  return readableHistoryText(text || (isData ? '' : content))
}

function extractMessageImageSrc(record: ChatHistoryRecord): string {
  const payload = readObject(record.content)
  return (
    [record, payload, payload.data].map(source => firstTextField(source, imageFields)).find(Boolean) ?? ''
  )
}

export type HistoryMessage = ReturnType<typeof normalizeMessages>[number]

/** `divider` is the time to show above a message: at the start and after a pause. */
export const normalizeMessages = (records: ChatHistoryRecord[]) =>
  records.map((record, index) => {
    const pause = (parseTime(record.createdAt) ?? NaN) - (parseTime(records[index - 1]?.createdAt) ?? NaN)
    return {
      index,
      id: String(record.id ?? ''),
      chatType: record.chatType,
      audioId: record.audioId,
      text: extractMessageText(record),
      image: extractMessageImageSrc(record),
      divider: index === 0 || pause > dividerPause ? record.createdAt : undefined,
    }
  })

type ServiceTime = string | number | undefined

/** Today, yesterday or the full date; an unreadable time is shown as it came. */
export function formatDetailTime(value: ServiceTime, now = Date.now()): string {
  const time = parseTime(value)
  if (!time) return String(value || '')
  const days = daysBetween(time, now)
  if (days > 1) return formatDateTime(time)
  return `${t(days === 1 ? 'common.yesterday' : 'common.today')} ${formatClock(time)}`
}

/** The lists' shorter form: the weekday within a week, and no year within this one. */
export function formatTime(value: ServiceTime, now = Date.now()): string {
  const time = parseTime(value)
  if (!time || daysBetween(time, now) < 2) return formatDetailTime(value, now) || t('chat.unknownTime')
  const date = new Date(time)
  if (daysBetween(time, now) < 7) return `${texts('chat.weekdays')[date.getDay()]} ${formatClock(time)}`
  return formatDateTime(time).replace(`${new Date(now).getFullYear()}-`, '')
}

/** Splits a text at every occurrence of the keyword, in any letter case. */
export function highlightSegments(text: string, keyword: string) {
  const pattern = new RegExp(`(${escapeRegExp(keyword)})`, 'i')
  return (keyword ? text.split(pattern) : [text])
    .map((part, index) => ({ text: part, hit: index % 2 === 1 }))
    .filter(segment => segment.text)
}
