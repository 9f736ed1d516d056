import { call } from '../call'

export const murmur = {
  feedAccess: call()('GET /app/murmur/feed-access'),
  feed: call()('GET /app/murmur/feed'),
  agentTimeline: call()('GET /app/murmur/agent/{agentId}'),
  like: call()('POST /app/murmur/like', (murmurId: any) => ({ murmurId })),
  comment: call()('POST /app/murmur/comment'),
  deletePost: call()('POST /app/murmur/delete', (murmurId: any) => ({ murmurId })),
  deleteComment: call()('POST /app/murmur/comment/delete', (commentId: any) => ({ commentId })),
  regenerateReply: call()('POST /app/murmur/comment/reply/regenerate', (commentId: any) => ({ commentId })),
  replyHistory: call()('GET /app/murmur/comment/reply/history', (commentId: string | number) => ({
    commentId,
  })),
  selectReply: call()('POST /app/murmur/comment/reply/select', (replyId: any) => ({ replyId })),
  unreadCount: call()('GET /app/murmur/unread-count'),
  generateOptions: call()('GET /app/murmur/generate-options'),
  generate: call()('POST /app/murmur/generate/{agentId}'),
}
