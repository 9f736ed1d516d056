/*
 * Formats durations in seconds as clock digits or translated texts. All of them go through
 * `split`, which rounds down, so unfinished units are dropped.
 */
import { t } from '@/texts'
import { padTwo } from '@/utils/format/time'

function split(seconds: number) {
  const whole = Math.max(0, Math.floor(seconds))
  // 7509 seconds give 2, 5 and 9. `formatStopwatch` joins the fields in this order.
  return { h: Math.floor(whole / 3600), m: Math.floor(whole / 60) % 60, s: whole % 60 }
}

/** "02:05:09" */
export const formatStopwatch = (seconds: number) => Object.values(split(seconds)).map(padTwo).join(':')

/** "2 h 05 min", "2 h 00 min" or "5 min". */
export function formatDuration(seconds: number) {
  const { h, m } = split(seconds)
  return h ? t('usage.durationHm', { h, m: padTwo(m) }) : t('usage.durationM', { m })
}

/** Like `formatDuration`, but whole hours are "2 h". */
export function formatSpan(seconds: number) {
  const { h, m } = split(seconds)
  // 7230 seconds are still "2 h", since only the minutes decide.
  return h && !m ? t('usage.durationH', { h }) : formatDuration(seconds)
}
