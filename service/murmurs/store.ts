import type { MurmurComment, MurmurPost } from '../../src/api/modules/murmur'
import { agentsOf, findAgent } from '../agents'
import { dateTimeOf, dayFromNow, hoursAgo } from '../dates'
import type { Line, WithLines } from '../language'
import { isMember } from '../payment/membership'
import { sampleUserId, userSlice, type UserScope } from '../state'
import { replyLines, sampleComment, sampleLines, sampleReplies } from './lines'

/** A comment of the user, with every version of the doll's reply to it. */
export interface StoredComment {
  id: number
  content: string | Line
  replyToId?: number
  replies: { id: number; content: Line }[]
  activeReplyId?: number
}

export interface StoredPost {
  id: number
  agentId: string
  content: string | Line
  scene?: Line
  createdAt: number
  liked?: boolean
  comments: StoredComment[]
}

/** The dolls take turns, with growing gaps over some weeks. */
function samplePosts(): StoredPost[] {
  const posts: StoredPost[] = Object.entries(sampleLines)
    .flatMap(([agentId, lines]) => lines.map((line, round) => ({ agentId, ...line, round })))
    .sort((a, b) => a.round - b.round)
    .map(({ round: _, ...post }, index) => ({
      ...post,
      id: 7001 + index,
      createdAt: hoursAgo(1 + 2.5 * index ** 2),
      liked: index % 4 === 0,
      comments: [],
    }))
  const replies = sampleReplies.map((content, index) => ({ id: 7102 + index, content }))
  posts[0].comments.push({ id: 7101, content: sampleComment, replies, activeReplyId: 7103 })
  return posts
}

export const murmursOf = userSlice(user => ({
  /** The newest first. */
  posts: user.id === sampleUserId ? samplePosts() : [],
  unread: user.id === sampleUserId ? 2 : 0,
  feedEnabled: true,
  replyDelayMs: 4000,
  /** How often the dolls have written on request, by day. */
  used: {} as Record<string, number>,
  lastId: 8000,
}))

/** Summons and replies share one daily quota. */
export function quotaOf(scope: UserScope) {
  const member = isMember(scope)
  const dailyLimit = member ? 30 : 10
  const usedToday = murmursOf(scope).used[dayFromNow(0)] ?? 0
  return { member, dailyLimit, usedToday, remaining: Math.max(0, dailyLimit - usedToday) }
}

/** False when the day's quota is used up. */
export function spendQuota(scope: UserScope): boolean {
  const { usedToday, remaining } = quotaOf(scope)
  if (remaining) murmursOf(scope).used[dayFromNow(0)] = usedToday + 1
  return remaining > 0
}

/** Without those of dolls that are gone. */
export function visiblePosts(scope: UserScope) {
  const dollIds = agentsOf(scope).map(({ agentId }) => agentId)
  return murmursOf(scope).posts.filter(({ agentId }) => dollIds.includes(agentId))
}

export function addReply(scope: UserScope, comment: StoredComment) {
  const id = ++murmursOf(scope).lastId
  comment.replies.push({ id, content: replyLines[id % replyLines.length] })
  comment.activeReplyId = id
}

/** The comment as it is sent, followed by its active reply if it has one. */
export function threadOf(
  scope: UserScope,
  post: StoredPost,
  comment: StoredComment,
): WithLines<MurmurComment>[] {
  const { agentName } = findAgent(scope, post.agentId)!
  const { id, content, replyToId, replies, activeReplyId } = comment
  return [
    {
      id,
      fromType: 1,
      content,
      replyToId,
      replyToName: replyToId ? agentName : null,
      replyHistoryCount: replies.length,
    },
    ...replies
      .filter(reply => reply.id === activeReplyId)
      .map(reply => ({ ...reply, fromType: 2, agentName, replyToId: id, replyToUser: true })),
  ]
}

export function postRecord(scope: UserScope, post: StoredPost): WithLines<MurmurPost> {
  const { agentName, agentLogo } = findAgent(scope, post.agentId)!
  const { createdAt, liked = false, ...fields } = post
  const comments = post.comments.flatMap(comment => threadOf(scope, post, comment))
  return {
    ...fields,
    agentName,
    agentLogo,
    createDate: dateTimeOf(createdAt),
    liked,
    likeCount: Number(liked),
    comments,
    commentCount: comments.length,
  }
}
