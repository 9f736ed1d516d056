import { formatClock, formatDate, padTwo, parseTime } from '@/utils/format/time'

export const toDashDate = (text?: string | null) => (text ?? '').replaceAll('/', '-')
export const toSlashDate = (text?: string | null) => (text ?? '').replaceAll('-', '/')

export const toDateText = (date: Date) => formatDate(+date)
export const toDateTimeText = (date: Date) =>
  `${toDateText(date)} ${formatClock(+date)}:${padTwo(date.getSeconds())}`

/** Local midnight of a dash or slash date. A day beyond its month rolls over. */
export function parseDateOnly(text?: string | null): Date | null {
  const time = /^\d+[-/]\d+[-/]\d+$/.test(text ?? '') ? parseTime(text) : undefined
  return time === undefined ? null : new Date(time)
}

/** A date with an optional time. One that would roll over, such as 30 February or 24:00, is refused. */
export function parseDateTime(text?: string | null): Date | null {
  const date = new Date(parseTime(text) ?? NaN)
  return date.getDate() === Number(text?.split(/\D/)[2]) ? date : null
}

/** Midnight shows as the date alone; an invalid text gives an empty one. */
export function normalizeDateTimeText(text?: string | null): string {
  const date = parseDateTime(text)
  return date ? toDateTimeText(date).replace(' 00:00:00', '') : ''
}

/** What `VaultDatePicker` is asked for. `onPick` gets a dash date and is not called on cancel. */
export interface DateRequest {
  title: string
  current: string
  onPick: (date: string) => void
}
export type PickDate = (request: DateRequest) => void
