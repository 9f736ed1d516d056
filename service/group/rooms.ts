import type { GroupHistoryItem } from '../../src/api/modules/groupChat'
import { findAgent, sampleAgents, type Agent } from '../agents'
import { nextRowId } from '../chat/rows'
import { Refusal, type Call } from '../service'
import { sampleUserId, userSlice } from '../state'

export interface RoomMessage extends GroupHistoryItem {
  id: number
  turnId: string
  content: string
}

export interface Room {
  id: string
  roomName: string
  top: boolean
  agentIds: string[]
  chatBackgroundUrl: string
  /** Every session of a room continues the same conversation. */
  sessionIds: string[]
  messages: RoomMessage[]
}

export const newRoom = (id: string, roomName: string, agentIds: string[]): Room => ({
  id,
  roomName,
  agentIds,
  top: false,
  chatBackgroundUrl: '',
  sessionIds: [],
  messages: [],
})

function sampleRoom(): Room {
  const dolls = sampleAgents()
  const lines = [
    ['', '下午茶想吃什么？'],
    ['2001', '草莓蛋糕，再配一壶刚泡好的红茶，好不好？'],
    ['2002', '我都可以。窗边的位置留给你。'],
    ['2004', '那我去把最好看的那套杯子拿出来！'],
  ]
  return {
    ...newRoom('4001', '下午茶', ['2001', '2002', '2004']),
    sessionIds: ['4001'],
    messages: lines.map(([agentId, content]) => ({
      id: nextRowId(),
      turnId: 'tea',
      senderType: agentId ? 2 : 1,
      ...(agentId && describeMember(dolls.find(doll => doll.agentId === agentId)!)),
      content,
    })),
  }
}

/** The user's rooms, the newest first. */
export const roomsOf = userSlice(user => ({ rooms: user.id === sampleUserId ? [sampleRoom()] : [] }))

function findRoom(call: Call, matches: (room: Room) => boolean): Room {
  const room = roomsOf(call).rooms.find(matches)
  // Not 404, which tells the app that the service lacks the route.
  if (!room) throw new Refusal(400, { zh: '这个群聊已经解散了', en: 'This group chat has been disbanded' })
  return room
}

export const ownRoom = (call: Call, roomId: string | number = call.params.roomId) =>
  findRoom(call, ({ id }) => id === String(roomId))

export const sessionRoom = (call: Call) =>
  findRoom(call, ({ sessionIds }) => sessionIds.includes(call.params.sessionId))

/** Without the dolls that were deleted meanwhile. */
export const membersOf = (call: Call, room: Room): Agent[] =>
  room.agentIds.flatMap(id => findAgent(call, id) ?? [])

export const describeMember = ({ agentId, agentName, agentLogo }: Agent) => ({
  agentId,
  agentName,
  agentLogo,
})
