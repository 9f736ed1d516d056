import type { Id } from '../../src/api/call'
import { agentsOf, findAgent, ownAgent } from '../agents'
import { daysSince } from '../dates'
import { sendMessage } from '../messages/messages'
import { summonedLines } from '../murmurs/lines'
import {
  addReply,
  murmursOf,
  postRecord,
  quotaOf,
  spendQuota,
  threadOf,
  visiblePosts,
  type StoredComment,
  type StoredPost,
} from '../murmurs/store'
import { pageOf } from '../paging'
import { byId, removeEntry } from '../records'
import { Refusal, type Call, type Service } from '../service'

const ownPost = (call: Call, id: Id) =>
  byId(visiblePosts(call), id, { zh: '这条絮语已经不在了', en: 'This murmur is no longer there' })

/** The user's comment with this id, or the one that has a reply with it. */
function ownComment(call: Call, id: Id) {
  for (const post of visiblePosts(call))
    for (const comment of post.comments)
      if ([comment, ...comment.replies].some(entry => entry.id === Number(id))) return { post, comment }
  throw new Refusal(404, { zh: '这条评论已经不在了', en: 'This comment is no longer there' })
}

function requireQuota(call: Call) {
  if (!spendQuota(call))
    throw new Refusal(55007, {
      zh: '今天的次数用完啦，明天再来吧',
      en: "That's all for today, come back tomorrow",
    })
}

function replyLater(call: Call, post: StoredPost, comment: StoredComment) {
  setTimeout(() => {
    if (!visiblePosts(call).includes(post) || !post.comments.includes(comment) || comment.replies.length)
      return
    addReply(call, comment)
    const { agentId, agentName, agentLogo } = findAgent(call, post.agentId)!
    sendMessage(call, call.user.id, {
      sourceType: 'murmur_reply',
      sourceId: post.id,
      agentId,
      agentName,
      agentLogo,
      title: { zh: `「${agentName}」回复了你`, en: `${agentName} replied to you` },
      content: comment.replies[0].content,
    })
  }, murmursOf(call).replyDelayMs).unref()
}

const postsOfDoll = (call: Call, id: string) => visiblePosts(call).filter(({ agentId }) => agentId === id)
const isFromToday = ({ createdAt }: StoredPost) => createdAt >= new Date().setHours(0, 0, 0, 0)

export function murmur(service: Service) {
  service.on('GET /app/murmur/feed-access', call => murmursOf(call).feedEnabled)
  service.on('GET /app/murmur/unread-count', call =>
    murmursOf(call).feedEnabled ? murmursOf(call).unread : 0,
  )
  service.on('GET /app/murmur/feed', call => {
    murmursOf(call).unread = 0
    return pageOf(
      visiblePosts(call).map(post => postRecord(call, post)),
      call.query,
    )
  })
  service.on('GET /app/murmur/agent/{agentId}', call => {
    const { agentId, agentName, agentLogo, createdAt } = ownAgent(call)
    const posts = postsOfDoll(call, agentId).map(post => postRecord(call, post))
    return {
      card: { agentName, agentLogo, murmurCount: posts.length, daysHome: daysSince(createdAt) + 1 },
      page: pageOf(posts, call.query),
    }
  })
  service.on('POST /app/murmur/like', call => {
    const post = ownPost(call, call.body.murmurId)
    post.liked = !post.liked
    return { liked: post.liked, likeCount: Number(post.liked) }
  })
  service.on('POST /app/murmur/delete', call => {
    const { posts } = murmursOf(call)
    removeEntry(posts, ownPost(call, call.body.murmurId))
  })

  service.on('POST /app/murmur/comment', call => {
    const { murmurId, content, replyToId } = call.body
    const post = ownPost(call, murmurId)
    if (content.length > 500)
      throw new Refusal(400, { zh: '评论最多 500 个字', en: 'Use at most 500 characters' })
    const comment = {
      id: ++murmursOf(call).lastId,
      content,
      replyToId: Number(replyToId) || undefined,
      replies: [],
    }
    post.comments.push(comment)
    const replyPending = spendQuota(call)
    if (replyPending) replyLater(call, post, comment)
    return { ...threadOf(call, post, comment)[0], replyPending }
  })
  service.on('POST /app/murmur/comment/delete', call => {
    const id = Number(call.body.commentId)
    const { post, comment } = ownComment(call, id)
    post.comments = post.comments.filter(other => other.id !== id)
    comment.replies = comment.replies.filter(reply => reply.id !== id)
  })
  service.on('POST /app/murmur/comment/reply/regenerate', call => {
    const { post, comment } = ownComment(call, call.body.commentId)
    requireQuota(call)
    addReply(call, comment)
    return threadOf(call, post, comment)[1]
  })
  service.on('GET /app/murmur/comment/reply/history', call => {
    const { replies, activeReplyId } = ownComment(call, call.query.commentId).comment
    const versions = replies.map(reply => ({
      ...reply,
      active: Number(reply.id === activeReplyId),
    }))
    return versions.reverse()
  })
  service.on('POST /app/murmur/comment/reply/select', call => {
    const { post, comment } = ownComment(call, call.body.replyId)
    comment.activeReplyId = Number(call.body.replyId)
    return threadOf(call, post, comment)[1]
  })

  service.on('GET /app/murmur/generate-options', call => ({
    ...quotaOf(call),
    agents: agentsOf(call).map(({ agentId, agentName, agentLogo }) => ({
      agentId,
      agentName,
      agentLogo,
      todayCount: postsOfDoll(call, agentId).filter(isFromToday).length,
    })),
  }))
  service.on('POST /app/murmur/generate/{agentId}', call => {
    const { agentId } = ownAgent(call)
    requireQuota(call)
    const id = ++murmursOf(call).lastId
    const post = {
      id,
      agentId,
      content: summonedLines[id % summonedLines.length],
      createdAt: Date.now(),
      comments: [],
    }
    murmursOf(call).posts.unshift(post)
    return postRecord(call, post)
  })
  service.on(
    'PUT /user/murmur-background',
    ({ user, body }) => (user.murmurBackgroundUrl = body.murmurBackgroundUrl),
  )
}
