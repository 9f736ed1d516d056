import { api } from '@/api'
import type { Id } from '@/api/call'
import type { DollPictures } from '@/api/modules/agent'
import type { MurmurComment, MurmurPost } from '@/api/modules/murmur'

export const dollPictureOf = (record: DollPictures) =>
  record.agentLogo || record.agentAvatar || record.avatar || record.avatarUrl || record.logo || ''

/** Reads a post again. One that is not among its doll's latest ones stays as it is. */
export async function fetchPost(post: MurmurPost): Promise<MurmurPost> {
  const { data } = await api.murmur.agentTimeline(post.agentId!, { page: 1, limit: 50 })
  return data?.page?.list?.find(({ id }) => id === post.id) ?? post
}

export const isDollReply = ({ fromType }: MurmurComment) => fromType === 2

export const isReplyTo = (comment: MurmurComment, id: Id) => isDollReply(comment) && comment.replyToId === id
const findComment = (post: MurmurPost, id?: Id | null) => post.comments?.find(comment => comment.id === id)

function setComments(post: MurmurPost, comments: MurmurComment[]) {
  post.comments = comments
  post.commentCount = comments.length
}

/** Does nothing if a reload has already brought the comment. */
export function addComment(post: MurmurPost, comment: MurmurComment) {
  if (!findComment(post, comment.id)) setComments(post, [...(post.comments ?? []), comment])
}

/** A user's comment takes its replies along; a reply counts as one version less. */
export function removeComment(post: MurmurPost, comment: MurmurComment) {
  const isGone = ({ id, replyToId }: MurmurComment) =>
    id === comment.id || (!isDollReply(comment) && replyToId === comment.id)
  const answered = isDollReply(comment) && findComment(post, comment.replyToId)
  if (answered && answered.replyHistoryCount) answered.replyHistoryCount--
  setComments(
    post,
    (post.comments ?? []).filter(other => !isGone(other)),
  )
}

/** Shows this reply, and no other, right after the user's comment. */
export function setActiveReply(post: MurmurPost, commentId: Id, reply: MurmurComment, isNewVersion: boolean) {
  const comments = (post.comments ?? []).filter(other => !isReplyTo(other, commentId))
  const answered = findComment(post, commentId)
  comments.splice(answered ? comments.indexOf(answered) + 1 : comments.length, 0, reply)
  if (answered && isNewVersion) answered.replyHistoryCount = (answered.replyHistoryCount ?? 0) + 1
  setComments(post, comments)
}

export type MenuOption =
  'regenerate' | 'askReply' | 'history' | 'deleteReply' | 'deleteComment' | 'deletePost'

/** The long-press menu of a comment or, without one, of the post. */
export function menuOptions(post: MurmurPost, comment?: MurmurComment): MenuOption[] {
  if (!comment) return ['deletePost']
  if (isDollReply(comment)) {
    const versions = findComment(post, comment.replyToId)?.replyHistoryCount ?? 0
    return versions > 1 ? ['regenerate', 'history', 'deleteReply'] : ['regenerate', 'deleteReply']
  }
  if (post.comments?.some(other => isReplyTo(other, comment.id))) return ['deleteComment']
  return comment.replyHistoryCount ? ['deleteComment', 'askReply', 'history'] : ['deleteComment', 'askReply']
}
