import type { CommentRecord } from '@/api/modules/comment'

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
