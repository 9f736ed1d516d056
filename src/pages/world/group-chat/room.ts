import { joinNames, namesOf, type GroupMember } from '@/features/group-chat/session'
import { t } from '@/texts'

export interface Room {
  sessionId: string
  roomId: string
  roomName: string
  members: GroupMember[]
}

const shortList = (names: string[], more: string) =>
  joinNames(names.slice(0, 3)) + (names.length > 3 ? more : '')

export const titleOf = ({ roomName, members }: Room) =>
  roomName || [t('groupChat.chatTitle'), shortList(namesOf(members), '…')].filter(Boolean).join(' · ')

export function subtitleOf({ members }: Room) {
  const all = namesOf(members)
  const names = shortList(all, ` ${t('groupChat.memberMore')}`)
  return names && t('groupChat.membersInChat', { names, total: all.length + 1 })
}
