import { shallowReactive } from 'vue'
import type { Id } from '@/api/call'
import type { GroupHistoryItem, GroupTurnReply } from '@/api/modules/groupChat'
import type { MessageListOf } from '@/features/conversation/message-list'
import type { StoredMessage } from '@/features/conversation/stored-rows'
import type { GroupMember } from '@/features/group-chat/session'
import { estimateDuration } from '@/features/voice/duration'
import { ossImageUrl } from '@/utils/media/images'

export interface Voice {
  audioUrl: string
  /** Seconds. */
  duration: number
  unread: boolean
}

export interface GroupChatMessage extends StoredMessage {
  readonly id: string
  /** Absent until the service has stored the message. */
  turnId?: Id
  role: 'me' | 'doll' | 'system'
  type: 'text' | 'voice' | 'image' | 'kickoff' | 'recall-tip'
  imageUrl?: string
  voice?: Voice
  doll?: GroupMember
}

export type MessageList = MessageListOf<GroupChatMessage>
export type NewMessage = Omit<GroupChatMessage, 'id'>

export const isSelectable = ({ role, pending }: GroupChatMessage) => role !== 'system' && !pending
const textOf = ({ content, text }: GroupTurnReply) => content || text || ''

/** What a reply says, without its speaker and ids. */
export function contentOf(
  reply: GroupTurnReply,
  { unread = true } = {},
): Pick<NewMessage, 'type' | 'text' | 'voice'> {
  const { audioUrl, audioDuration } = reply
  const text = textOf(reply)
  if (!audioUrl) return { type: 'text', text, voice: undefined }
  const duration = audioDuration || estimateDuration(text)
  return { type: 'voice', text, voice: shallowReactive({ audioUrl, duration, unread }) }
}

function speakerOf(
  { agentId = '', agentName, agentLogo }: GroupTurnReply,
  members: GroupMember[],
): GroupMember {
  const member = members.find(member => member.agentId === String(agentId))
  return {
    agentId: String(agentId),
    agentName: agentName || member?.agentName || '',
    avatar: member?.avatar || agentLogo || '',
  }
}

export const toIds = ({ id }: { id?: Id }) => (id ? [id] : undefined)

export const fromReply = (reply: GroupTurnReply, members: GroupMember[], turnId?: Id): NewMessage => ({
  historyIds: toIds(reply),
  turnId: reply.turnId || turnId,
  role: 'doll',
  doll: speakerOf(reply, members),
  ...contentOf(reply),
})

export const fromHistory = (item: GroupHistoryItem, members: GroupMember[]): NewMessage => ({
  historyIds: toIds(item),
  turnId: item.turnId,
  ...(item.senderType === 1 ? { role: 'me' } : { role: 'doll', doll: speakerOf(item, members) }),
  ...(item.imageUrl
    ? { type: 'image', text: textOf(item), imageUrl: ossImageUrl(item.imageUrl) }
    : contentOf(item, { unread: false })),
})
