import type { CommentRecord } from '@/api/modules/comment'
import { t } from '@/texts'
import { parseTime } from '@/utils/format/time'

export interface Comment extends Omit<CommentRecord, 'replies' | 'replyCount'> {
  id: string
  replyToId: string
}

/** A root comment with its floor of replies. */
export interface RootComment extends Comment {
  replyCount: number
  /** The service's preview at first, then the loaded pages. */
  replies: Comment[]
  /** Written here; they stay at the end of the floor until a page brings them. */
  sentReplies: Comment[]
  replyPage: number
  replyLoading: boolean
}

export const toComment = (record: CommentRecord): Comment => ({
  ...record,
  id: String(record.id).trim(),
  replyToId: String(record.replyToId ?? '').trim(),
})

export const toRootComment = (record: CommentRecord): RootComment => ({
  ...toComment(record),
  replyCount: Number(record.replyCount) || 0,
  replies: record.replies?.map(toComment) ?? [],
  sentReplies: [],
  replyPage: 0,
  replyLoading: false,
})

export const shownReplies = ({ replies, sentReplies }: RootComment): Comment[] =>
  [...replies, ...sentReplies].filter(
    (reply, index, all) => all.findIndex(({ id }) => id === reply.id) === index,
  )

/** How long ago a comment was written; empty for an unreadable time. */
export function formatTime(createDate: CommentRecord['createDate'], now = Date.now()): string {
  const time = parseTime(createDate)
  if (!time) return ''
  const minutes = Math.floor((now - time) / 60_000)
  const hours = Math.floor(minutes / 60)
  if (minutes < 1) return t('entryComment.justNow')
  if (hours < 1) return t('entryComment.minutesAgo', { n: minutes })
  if (hours < 24) return t('entryComment.hoursAgo', { n: hours })
  return hours < 48 ? t('entryComment.yesterday') : t('entryComment.daysAgo', { n: Math.floor(hours / 24) })
}
