import type { CommentRecord } from '../../src/api/modules/comment'
import { commentAccessOf, commentsOf, commentsOn, type Comment } from '../world/comments'
import { findAgent } from '../agents'
import { dollCommentMessage, sendMessage, storyCommentMessage } from '../messages/messages'
import { allStories } from '../story/stories'
import { pageOf } from '../paging'
import { byId } from '../records'
import { Refusal, type Call, type Service } from '../service'

type Caller = Pick<Call, 'state' | 'user'>

const toRecord = ({ user }: Caller, comment: Comment): CommentRecord => ({
  ...comment.author,
  id: comment.id,
  content: comment.content,
  mine: comment.author.id === user.id,
  reported: comment.reportedBy.includes(user.id),
  createDate: comment.createdAt,
  replyToId: comment.replyTo?.id,
  replyToNickname: comment.replyTo?.nickname,
})

const repliesTo = (call: Caller, rootId: number) =>
  commentsOf(call)
    .comments.filter(comment => comment.rootId === rootId)
    .map(reply => toRecord(call, reply))

const findComment = (call: Caller, id: string) =>
  byId(commentsOf(call).comments, id, { zh: '这条评论已被删除', en: 'This comment has been deleted' })

export function comment(service: Service) {
  service.on('GET /app/comment/access', commentAccessOf)

  service.on('GET /app/comment/list', call => {
    const all = commentsOn(call, call.query.targetType, call.query.targetId)
    const { total, list } = pageOf(all.filter(one => !one.rootId).reverse(), call.query)
    const roots = list.map(root => {
      const replies = repliesTo(call, root.id)
      return { ...toRecord(call, root), replyCount: replies.length, replies: replies.slice(0, 2) }
    })
    return { total, list: roots, commentCount: all.length }
  })

  service.on('GET /app/comment/replies', call =>
    pageOf(repliesTo(call, Number(call.query.rootId)), call.query),
  )

  service.on('POST /app/comment', call => {
    const { targetType, targetId, content, replyToId } = call.body
    const { visible, blockReason } = commentAccessOf(call)
    if (blockReason === 'REAL_NAME')
      throw new Refusal(50053, { zh: '请先完成实名认证', en: 'Verify your identity first' })
    if (!visible)
      throw new Refusal(403, { zh: '当前账号暂时不能评论', en: 'You cannot comment at the moment' })
    if (!content.trim() || content.length > 500)
      throw new Refusal(400, { zh: '评论需在 1 到 500 字之间', en: 'Write between 1 and 500 characters' })
    const answered = replyToId ? findComment(call, replyToId) : undefined
    const { id, nickname, avatar } = call.user
    const comment: Comment = {
      id: ++commentsOf(call).lastId,
      targetType,
      targetId,
      rootId: answered?.rootId ?? answered?.id,
      replyTo: answered && { id: answered.id, nickname: answered.author.nickname },
      author: { id, nickname, avatar },
      content,
      createdAt: Date.now(),
      reportedBy: [],
    }
    commentsOf(call).comments.push(comment)
    const story = allStories(call).find(story => targetType === 'STORY' && String(story.id) === targetId)
    if (story && story.authorUserId !== id)
      sendMessage(call, story.authorUserId, storyCommentMessage(call.user, story, content))
    const doll = targetType === 'AGENT' && findAgent(call, targetId)
    if (doll && doll.userId !== id)
      sendMessage(call, doll.userId, dollCommentMessage(call.user, doll, content))
    return toRecord(call, comment)
  })

  service.on('POST /app/comment/delete', call => {
    const { id, author } = findComment(call, call.body.id)
    if (author.id !== call.user.id)
      throw new Refusal(403, { zh: '只能删除自己的评论', en: 'You can only delete your own comments' })
    const store = commentsOf(call)
    store.comments = store.comments.filter(comment => comment.id !== id && comment.rootId !== id)
  })

  service.on('POST /app/comment/report', call => {
    const { reportedBy } = findComment(call, call.body.id)
    if (reportedBy.includes(call.user.id)) return false
    reportedBy.push(call.user.id)
    return true
  })
}
