import type { CommentRecord } from '@/api/modules/comment'
import { resolveDisplayNickname } from '@/features/account/nickname'
import { t } from '@/texts'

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

const nameOf = (nickname?: string | null) =>
  resolveDisplayNickname({ nickname }, t('subscription.unnamedUser'))

export const toComment = (record: CommentRecord): Comment => ({
  ...record,
  id: String(record.id).trim(),
  nickname: nameOf(record.nickname),
  replyToId: String(record.replyToId ?? '').trim(),
  replyToNickname: nameOf(record.replyToNickname),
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
