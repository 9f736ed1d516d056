/*
 * Derives what a task's card and sheet show from the task alone: status, button text, repeat
 * counter, period, rejection reason, images and link. The functions keep no state, and missing
 * fields lead to defaults or empty results.
 */
import type { TaskSubmissionStatus, TileTask } from '@/api/modules/wa'
import { t } from '@/texts'
import { openOutsideLink } from '@/utils/app/external-link'

const statuses = {
  NONE: { label: 'waTask.statusNone', tone: 'plain' },
  PENDING: { label: 'waTask.statusPending', tone: 'accent' },
  APPROVED: { label: 'waTask.statusApproved', tone: 'ok' },
  REJECTED: { label: 'waTask.statusRejected', tone: 'bad' },
} as const satisfies Record<TaskSubmissionStatus, unknown>

/**
 * The first fallback covers a missing status, the second a value that the table does not have.
 */
export const statusOf = (task: TileTask) => statuses[task.submissionStatus ?? 'NONE'] ?? statuses.NONE

const isRepeating = ({ repeatCycle }: TileTask) => !!repeatCycle && repeatCycle !== 'ONCE'

/**
 * An empty status counts as NONE here, as a missing one does.
 */
export const canSubmit = ({ expired, submissionStatus }: TileTask) =>
  !expired && ['NONE', 'REJECTED'].includes(submissionStatus || 'NONE')

export function taskActionText(task: TileTask): string {
  // Comes before the status, so an expired task reads as ended even if it was rejected or
  // approved.
  if (task.expired) return t('waTask.actionExpired')
  switch (task.submissionStatus) {
    case 'PENDING':
      return t('waTask.statusPending')
    case 'APPROVED':
      return t(isRepeating(task) ? 'waTask.actionCycleDone' : 'waTask.actionApproved')
    case 'REJECTED':
      return t('waTask.actionRejected')
    default:
      return t('waTask.actionGo')
  }
}

export function repeatText(task: TileTask): string {
  if (!isRepeating(task)) return ''
  // A limit of 0 becomes 1, while 0 done stays 0: a daily task without counts reads 0/1.
  const counts = { n: task.periodDone ?? 0, cap: task.periodLimit || 1 }
  // Each repeating cycle other than WEEKLY uses the daily text.
  return t(task.repeatCycle === 'WEEKLY' ? 'waTask.repeatWeekly' : 'waTask.repeatDaily', counts)
}

export function taskTime({ startTime, endTime }: TileTask): string {
  // Keeps the first ten characters, the date; without an end, the text names only the start.
  const [start, end] = [startTime, endTime].map(time => time?.slice(0, 10) ?? '')
  return t(end ? 'waTask.timeRange' : 'waTask.timeFrom', { start, end })
}

export const rejectReason = ({ submissionStatus, reviewRemark: reason }: TileTask) =>
  submissionStatus === 'REJECTED' && reason ? t('waTask.rejectReason', { reason }) : ''

export const taskImages = ({ imageUrls }: Pick<TileTask, 'imageUrls'>) => imageUrls?.filter(Boolean) ?? []

export function taskLink({ linkUrl, linkLabel, linkCopyText }: TileTask) {
  // A blank address gives no link at all, so callers must expect undefined.
  if (!linkUrl?.trim()) return undefined
  const copyText = linkCopyText?.trim()
  return {
    label: linkLabel?.trim() || t('waTask.linkOpen'),
    copyText,
    open: () =>
      openOutsideLink(linkUrl, {
        copyText,
        copiedTip: t('waTask.linkCopied'),
        invalidTip: t('waTask.linkInvalid'),
        fallbackTip: t('waTask.linkUrlCopied'),
      }),
  }
}
