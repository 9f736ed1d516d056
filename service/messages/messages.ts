import type { UserMessage } from '../../src/api/modules/message'
import type { PushCategory } from '../../src/api/modules/push'
import type { Agent } from '../agents'
import { dateTimeOf } from '../dates'
import type { Call } from '../service'
import { findPerson } from '../world/social'
import { sampleUserId, userSlice, type User } from '../state'
import type { Story } from '../story/stories'
import { pushSettingOf, pushTo } from './push'
import { sampleAnnouncements, sampleInteractions } from './samples'

export type MessageDraft = Omit<UserMessage, 'id'>

/** The newest first. */
export const messagesOf = userSlice((user, state) => {
  const drafts = [...sampleAnnouncements(), ...(user.id === sampleUserId ? sampleInteractions(state) : [])]
  const messages: UserMessage[] = drafts
    .sort((a, b) => b.createDate!.localeCompare(a.createDate!))
    .map((draft, index) => ({ id: index + 1, type: 1, readStatus: 1, ...draft }))
  return { messages, lastId: 1000 }
})

function pushCategoryOf({ sourceType }: MessageDraft): PushCategory {
  if (sourceType?.startsWith('murmur_')) return 'murmur'
  if (sourceType === 'agent_chat') return 'comment'
  return sourceType === 'user_follow' ? 'follow' : 'notice'
}

/** Adds an unread message, and pushes it unless the user has switched its category off. */
export function sendMessage({ state }: Pick<Call, 'state'>, userId: number, draft: MessageDraft) {
  const user = findPerson({ state }, userId)
  if (!user) return
  const inbox = messagesOf({ state, user })
  const createDate = dateTimeOf(Date.now())
  inbox.messages.unshift({ id: ++inbox.lastId, type: 1, readStatus: 0, createDate, ...draft })

  const { title, content, sourceType, sourceId, agentId } = draft
  const category = pushCategoryOf(draft)
  const setting = pushSettingOf({ state, user })
  if (setting.pushEnabled && setting[`${category}Enabled`])
    pushTo({ state }, userId, { title, content, payload: { category, sourceType, sourceId, agentId } })
}

/** A new account has no nickname. */
const nameOf = ({ nickname }: User) => nickname || '未定名'

export const followMessage = (user: User): MessageDraft => ({
  sourceType: 'user_follow',
  sourceId: user.id,
  senderAvatar: user.avatar,
  title: '新的关注',
  content: `${nameOf(user)} 关注了你`,
})

export const storyCommentMessage = (user: User, { id, title }: Story, comment: string): MessageDraft => ({
  sourceType: 'story_digest',
  sourceId: id,
  title: `「${title}」有了新评论`,
  content: `${nameOf(user)}：${comment}`,
})

export const dollCommentMessage = (
  user: User,
  { agentId, agentName }: Agent,
  comment: string,
): MessageDraft => ({
  sourceType: 'agent_chat',
  agentId,
  senderAvatar: user.avatar,
  title: '新的评论',
  content: `${nameOf(user)} 评论了「${agentName}」`,
  detailContent: comment,
})

/** For the owner, about their doll. */
export const fosterAcceptedMessage = (user: User, { agentId, agentName }: Agent): MessageDraft => ({
  type: 2,
  sourceType: 'foster_accepted',
  sourceId: agentId,
  title: `「${agentName}」去做客了`,
  content: `${nameOf(user)} 接受了你的寄养`,
})

/** For the fosterer, about their copy. */
export const fosterCancelledMessage = ({ agentId, agentName }: Agent): MessageDraft => ({
  type: 2,
  sourceType: 'foster_cancelled',
  sourceId: agentId,
  title: `「${agentName}」被接回家了`,
  content: '主人结束了这次寄养',
})

export const adoptionMessage = (user: User, { agentId, agentName }: Agent): MessageDraft => ({
  type: 2,
  sourceType: 'agent_adopt',
  sourceId: agentId,
  title: `「${agentName}」有了新家`,
  content: `${nameOf(user)} 领养了你的娃`,
  // No names here: the app shows this field as markup.
  detailContent: 'TA 在新家安顿下来了。\n你家的这一只不会有任何变化。',
})

export const reviewMessage = (
  { agentId, agentName }: Agent,
  approved: boolean,
  reason = '',
): MessageDraft => ({
  type: 2,
  sourceType: 'agent_audit',
  sourceId: agentId,
  title: `「${agentName}」${approved ? '通过了审核' : '没有通过审核'}`,
  content: reason,
  detailContent: approved ? '大家现在可以在发现页遇见 TA 了。' : '修改之后可以再次提交。',
})
