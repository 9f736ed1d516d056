import { api } from '@/api'
import type { Id } from '@/api/call'
import { readStorage, writeStorage } from '@/platform/storage'
import { t } from '@/texts'
import { readList } from '@/utils/format/values'

/** A doll of a room. Its position among the members decides its colour. */
export interface GroupMember {
  agentId: string
  agentName: string
  /** A URL or an object path; may be empty. */
  avatar: string
  /** Only in the storage. */
  roomId?: string
}

const membersKey = 'groupChatMembers'

/** None unless the room was entered last: a link may lead to any. */
export const readMembers = (roomId: string) =>
  readList(readStorage<GroupMember[]>(membersKey)).filter(member => member.roomId === roomId)

/** Opens a session, stores the room's members for the group chat page and returns that page's query. */
export async function openSession(room: { id: Id; roomName?: string | null }, members: GroupMember[]) {
  const { data } = await api.groupChat.createSession(room.id)
  const sessionId = data?.sessionId ?? data?.id
  if (!sessionId) throw new Error('The response has no session id')
  const roomId = String(room.id)
  const stored = members.map(member => ({ ...member, roomId }))
  writeStorage(membersKey, stored)
  return { sessionId, roomId, roomName: room.roomName ?? '' }
}

export const namesOf = (members: GroupMember[]) => members.map(({ agentName }) => agentName).filter(Boolean)
export const joinNames = (names: string[]) => names.join(t('groupChat.memberSep'))
