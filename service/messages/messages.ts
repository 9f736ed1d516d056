import type { UserMessage } from '../../src/api/modules/message'
import type { PushCategory } from '../../src/api/modules/push'
import type { Agent } from '../agents'
import { dateTimeOf } from '../dates'
import type { Line, Stored } from '../language'
import type { Call } from '../service'
import { findPerson } from '../world/social'
import { sampleUserId, userSlice, type User } from '../state'
import type { Story } from '../story/stories'
import { pushSettingOf, pushTo } from './push'
import { sampleAnnouncements, sampleInteractions } from './samples'

type StoredMessage = Stored<UserMessage, 'title' | 'content' | 'detailContent'>
export type MessageDraft = Omit<StoredMessage, 'id'>

/** The newest first. */
export const messagesOf = userSlice((user, state) => {
  const drafts = [...sampleAnnouncements(), ...(user.id === sampleUserId ? sampleInteractions(state) : [])]
  const messages: StoredMessage[] = drafts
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

/** A line that begins with the user's name. A new account has none. */
const about = ({ nickname }: User, { zh, en }: Line): Line => ({
  zh: (nickname || '未定名') + zh,
  en: (nickname || 'Unnamed') + en,
})

export const followMessage = (user: User): MessageDraft => ({
  sourceType: 'user_follow',
  sourceId: user.id,
  senderAvatar: user.avatar,
  title: { zh: '新的关注', en: 'New follower' },
  content: about(user, { zh: ' 关注了你', en: ' follows you' }),
})

export const storyCommentMessage = (user: User, { id, title }: Story, comment: string): MessageDraft => ({
  sourceType: 'story_digest',
  sourceId: id,
  title: { zh: `「${title}」有了新评论`, en: `New comment on “${title}”` },
  content: about(user, { zh: `：${comment}`, en: `: ${comment}` }),
})

export const dollCommentMessage = (
  user: User,
  { agentId, agentName }: Agent,
  comment: string,
): MessageDraft => ({
  sourceType: 'agent_chat',
  agentId,
  senderAvatar: user.avatar,
  title: { zh: '新的评论', en: 'New comment' },
  content: about(user, { zh: ` 评论了「${agentName}」`, en: ` commented on ${agentName}` }),
  detailContent: comment,
})

/** For the owner, about their doll. */
export const fosterAcceptedMessage = (user: User, { agentId, agentName }: Agent): MessageDraft => ({
  type: 2,
  sourceType: 'foster_accepted',
  sourceId: agentId,
  title: { zh: `「${agentName}」去做客了`, en: `${agentName} is on a visit` },
  content: about(user, { zh: ' 接受了你的寄养', en: ' is fostering your doll' }),
})

/** For the fosterer, about their copy. */
export const fosterCancelledMessage = ({ agentId, agentName }: Agent): MessageDraft => ({
  type: 2,
  sourceType: 'foster_cancelled',
  sourceId: agentId,
  title: { zh: `「${agentName}」被接回家了`, en: `${agentName} has gone home` },
  content: { zh: '主人结束了这次寄养', en: 'The owner has ended the stay' },
})

export const adoptionMessage = (user: User, { agentId, agentName }: Agent): MessageDraft => ({
  type: 2,
  sourceType: 'agent_adopt',
  sourceId: agentId,
  title: { zh: `「${agentName}」有了新家`, en: `${agentName} has a new home` },
  content: about(user, { zh: ' 领养了你的娃', en: ' adopted your doll' }),
  // No names here: the app shows this field as markup.
  detailContent: {
    zh: 'TA 在新家安顿下来了。\n你家的这一只不会有任何变化。',
    en: 'The doll has settled in.\nNothing changes for yours.',
  },
})

export const reviewMessage = (
  { agentId, agentName }: Agent,
  approved: boolean,
  reason = '',
): MessageDraft => ({
  type: 2,
  sourceType: 'agent_audit',
  sourceId: agentId,
  title: approved
    ? { zh: `「${agentName}」通过了审核`, en: `${agentName} has passed the review` }
    : { zh: `「${agentName}」没有通过审核`, en: `${agentName} has not passed the review` },
  content: reason,
  detailContent: approved
    ? { zh: '大家现在可以在发现页遇见 TA 了。', en: 'Everybody can now meet the doll in Visit.' }
    : { zh: '修改之后可以再次提交。', en: 'You can change it and submit it again.' },
})
