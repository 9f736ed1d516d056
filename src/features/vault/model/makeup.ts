import { t } from '@/texts'
import { daysBetween } from '@/utils/format/time'
import { parseDateOnly, toDateText } from './dates'

export interface MakeupProgress {
  key: 'unset' | 'wear' | 'making' | 'pending'
  label: string
  /** Days worn; 0 until the makeup is finished. */
  days: number
  startDate: string
  finishDate: string
}

/** `from` is the day a makeup is finished, `duration` the days of work before it. */
export function computeMakeupProgress(
  { from, duration }: { from: string; duration: number | string },
  today = new Date(),
): MakeupProgress {
  const progress = (key: MakeupProgress['key'], days = 0) => ({
    key,
    days,
    label: t(`vault.makeupProgress.${key}`, { days }),
  })
  const finish = parseDateOnly(from)
  if (!finish) return { ...progress('unset'), startDate: '', finishDate: '' }

  const start = new Date(finish)
  start.setDate(finish.getDate() - Math.max(0, Number(duration) || 0))
  const dates = { startDate: toDateText(start), finishDate: toDateText(finish) }
  const worn = daysBetween(finish, today)
  if (worn >= 0) return { ...progress('wear', worn), ...dates }
  return { ...progress(daysBetween(start, today) >= 0 ? 'making' : 'pending'), ...dates }
}
