import { call, listCall, pageCall, writing, type Id, type Page, type PageQuery } from '../call'
import type { DollPictures } from './agent'

export interface MurmurComment {
  id: Id
  /** 2 a doll's reply; anything else is by the user. */
  fromType?: number
  agentName?: string | null
  content?: string | null
  /** The comment that this one answers. */
  replyToId?: Id | null
  replyToUser?: boolean
  replyToName?: string | null
  /** On a user's comment: how many versions of the doll's reply exist. */
  replyHistoryCount?: number
  /** Only on a comment just sent: false when the day's quota is used up and no reply will come. */
  replyPending?: boolean
}

/** A short post by one of the user's dolls. */
export interface MurmurPost extends DollPictures {
  id: Id
  agentId?: Id
  agentName?: string | null
  content?: string | null
  createDate?: string | number | null
  /** A place or situation, shown after the time. */
  scene?: string | null
  liked?: boolean
  likeCount?: number
  comments?: MurmurComment[] | null
  commentCount?: number
  /** The post's picture, under one of three names. */
  imageUrl?: string | null
  image?: string | null
  coverUrl?: string | null
}

export interface MurmurTimelineCard extends DollPictures {
  agentName?: string | null
  murmurCount?: number
  daysHome?: number
}

export interface MurmurGenerateOptions {
  dailyLimit?: number
  usedToday?: number
  remaining?: number
  member?: boolean
  agents?: { agentId: Id; agentName?: string | null; agentLogo?: string | null; todayCount?: number }[]
}

interface ReplyVersion {
  id: Id
  content?: string | null
  /** 1 for the version that the thread shows. */
  active?: number
}

export interface MurmurCommentDraft {
  murmurId: Id
  content: string
  replyToId?: Id
}

export const murmur = {
  /** Only false switches the feed off. */
  feedAccess: call<boolean | null>()('GET /app/murmur/feed-access'),
  feed: pageCall<MurmurPost>()('GET /app/murmur/feed'),
  agentTimeline: call<
    { card?: MurmurTimelineCard; page?: Partial<Page<MurmurPost>> | null } | null,
    PageQuery
  >()('GET /app/murmur/agent/{agentId}'),
  /** Likes or unlikes, and returns the state afterwards. */
  like: call<Pick<MurmurPost, 'liked' | 'likeCount'> | null>()('POST /app/murmur/like', (murmurId: Id) => ({
    murmurId,
  })),
  comment: call<MurmurComment | null, MurmurCommentDraft>()('POST /app/murmur/comment'),
  deletePost: call<void>()('POST /app/murmur/delete', (murmurId: Id) => ({ murmurId })),
  deleteComment: call<void>()('POST /app/murmur/comment/delete', (commentId: Id) => ({ commentId })),
  /** Takes the user's comment, as does `replyHistory`. */
  regenerateReply: call<MurmurComment | null>(writing)(
    'POST /app/murmur/comment/reply/regenerate',
    (commentId: Id) => ({ commentId }),
  ),
  /** The newest version first. */
  replyHistory: listCall<ReplyVersion>({ asksLogin: true })(
    'GET /app/murmur/comment/reply/history',
    (commentId: Id) => ({
      commentId,
    }),
  ),
  selectReply: call<MurmurComment | null>()('POST /app/murmur/comment/reply/select', (replyId: Id) => ({
    replyId,
  })),
  unreadCount: call<number>()('GET /app/murmur/unread-count'),
  generateOptions: call<MurmurGenerateOptions | null>()('GET /app/murmur/generate-options'),
  generate: call<MurmurPost | null>(writing)('POST /app/murmur/generate/{agentId}'),
}
