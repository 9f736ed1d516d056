/*
 * Writes times for the reader in the locale that is set at the moment of the call, either as a
 * full date or as a distance from now. The distance falls back on the full date from seven days
 * on.
 */
import { localeStore } from '@/store/locale'
import { t } from '@/texts'
import { formatClock, padTwo, parseTime } from '@/utils/format/time'

type Time = string | number | null | undefined

function formatDay(date: Date): string {
  const [year, month, day] = [date.getFullYear(), date.getMonth() + 1, date.getDate()]
  switch (localeStore.state.locale) {
    case 'en-US':
      return date.toLocaleDateString('en-US', { dateStyle: 'medium' })
    case 'ko-KR':
      return `${year}년 ${month}월 ${day}일`
    case 'ru-RU':
      return `${padTwo(day)}.${padTwo(month)}.${year}`
    // Every locale not named above gets this form, Chinese and Japanese among them.
    default:
      return `${year}年${month}月${day}日`
  }
}

/** Date and time in the app's language. An unreadable value is shown as it is. */
export function formatFullTime(value: Time): string {
  const time = parseTime(value)
  return time === undefined ? String(value || '--') : `${formatDay(new Date(time))} ${formatClock(time)}`
}

/** Relative within a week. */
export function formatLastOnline(value: Time, now = Date.now()): string {
  if (!value) return t('device.neverConnected')
  // An unreadable value counts as infinitely long ago. It passes all the tests below and reaches
  // `formatFullTime`, which returns it unchanged. A time in the future gives negative minutes and
  // reads as just now.
  const minutes = Math.floor((now - (parseTime(value) ?? -Infinity)) / 60_000)
  const hours = Math.floor(minutes / 60)
  const days = Math.floor(hours / 24)
  if (minutes < 1) return t('device.justNow')
  if (hours < 1) return t('device.minutesAgo', { num: minutes })
  if (days < 1) return t('device.hoursAgo', { num: hours })
  return days < 7 ? t('device.daysAgo', { num: days }) : formatFullTime(value)
}
