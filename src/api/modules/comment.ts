import { call, pageCall, type Id, type PageQuery } from '../call'

export interface CommentTarget {
  targetType: 'AGENT' | 'STORY' | 'PLAN' | 'ITEM'
  targetId: string
}

/** Holds for the user, whatever the target. */
export interface CommentAccess {
  visible: boolean
  canComment: boolean
  /** Why the user may not write, such as "REAL_NAME". */
  blockReason?: string | null
}

export interface CommentRecord {
  id: Id
  content: string
  nickname: string
  /** A URL or an object path. */
  avatar?: string | null
  member?: boolean | number
  mine?: boolean
  /** By the current user. */
  reported?: boolean
  createDate?: number | string | null
  replyToId?: Id | null
  replyToNickname?: string | null
  /** Root comments only: the number of all replies, and the first few. */
  replyCount?: number
  replies?: CommentRecord[] | null
}

export const comment = {
  access: call<CommentAccess | null>()('GET /app/comment/access'),
  /** `total` counts root comments, `commentCount` their replies too. */
  list: pageCall<CommentRecord, CommentTarget & PageQuery, { commentCount: number }>()(
    'GET /app/comment/list',
  ),
  replies: pageCall<CommentRecord, { rootId: string } & PageQuery>()('GET /app/comment/replies'),
  /** False when the user has reported it before. */
  report: call<boolean, { id: string; reason: string }>()('POST /app/comment/report'),
  save: call<CommentRecord, CommentTarget & { content: string; replyToId?: string }>()('POST /app/comment'),
  remove: call<void>()('POST /app/comment/delete', (id: string) => ({ id })),
}
