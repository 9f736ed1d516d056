import { call, type Id } from '../call'

export const murmur = {
  feedAccess: call()('GET /app/murmur/feed-access'),
  feed: call()('GET /app/murmur/feed'),
  agentTimeline: call()('GET /app/murmur/agent/{agentId}'),
  like: call()('POST /app/murmur/like', (murmurId: Id) => ({ murmurId })),
  comment: call()('POST /app/murmur/comment'),
  deletePost: call()('POST /app/murmur/delete', (murmurId: Id) => ({ murmurId })),
  deleteComment: call()('POST /app/murmur/comment/delete', (commentId: Id) => ({ commentId })),
  regenerateReply: call()('POST /app/murmur/comment/reply/regenerate', (commentId: Id) => ({ commentId })),
  replyHistory: call()('GET /app/murmur/comment/reply/history', (commentId: Id) => ({
    commentId,
  })),
  selectReply: call()('POST /app/murmur/comment/reply/select', (replyId: Id) => ({ replyId })),
  unreadCount: call<number>()('GET /app/murmur/unread-count'),
  generateOptions: call()('GET /app/murmur/generate-options'),
  generate: call()('POST /app/murmur/generate/{agentId}'),
}
