import type { WacalEvent } from '@/api/modules/wacal'
import { splitDateKey } from '@/features/calendar/calendar'
import { watchKinds, watchStates } from '@/features/vault/model/watch'
import { t } from '@/texts'

export const likedShowsLabel = '蹲展'

/** From Sunday. */
export const weekLabels = () => t('wacal.week').split(',')

export function dateLabelFor(key: string): string {
  const { year, month, day } = splitDateKey(key)
  return t('wacal.dateLabel', { m: month, d: day, w: weekLabels()[new Date(year, month - 1, day).getDay()] })
}

/** The user's own to-dos do not count the days that they are late. */
export function etaText({ type, etaDays }: WacalEvent): string {
  if (etaDays == null) return ''
  if (etaDays < 0) return type === 'task' ? t('wacal.overdue') : t('wacal.etaOver', { n: -etaDays })
  return etaDays ? t('wacal.etaLeft', { n: etaDays }) : t('wacal.etaToday')
}

export const doneAtText = ({ doneDate }: WacalEvent) =>
  doneDate ? t('wacal.doneAt', { d: dateLabelFor(doneDate) }) : t('wacal.doneNoDate')

export const watchText = ({ kind, state }: WacalEvent) =>
  [kind ? watchKinds.label(kind) : t('wacal.typeWatch'), state && watchStates.label(state)]
    .filter(Boolean)
    .join(' · ')

const todoActions: Record<string, string> = { tail: 'Tail', ship: 'Ship', make: 'Make', post: 'Post' }
export const todoActLabel = ({ status = '' }: WacalEvent) => t(`wacal.act${todoActions[status] ?? 'View'}`)
