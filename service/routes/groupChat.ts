import { randomUUID } from 'node:crypto'
import { ownAgent } from '../agents'
import { describeMember, membersOf, newRoom, ownRoom, roomsOf, sessionRoom, type Room } from '../group/rooms'
import { answerAudio, answerImage, answerText, recall, regenerate, talkOn } from '../group/turns'
import { isMember } from '../payment/membership'
import { removeEntry } from '../records'
import { Refusal, type Call, type Service } from '../service'

function describeRoom(call: Call, room: Room) {
  const { id, roomName, top, chatBackgroundUrl } = room
  return { id, roomName, top, chatBackgroundUrl, members: membersOf(call, room).map(describeMember) }
}

export function groupChat(service: Service) {
  service.on('GET /app/group-chat/rooms', call =>
    roomsOf(call)
      .rooms.map(room => describeRoom(call, room))
      .sort((a, b) => Number(b.top) - Number(a.top)),
  )
  service.on('POST /app/group-chat/rooms', call => {
    const { rooms } = roomsOf(call)
    const dolls = [...new Set(call.body.agentIds.map(id => ownAgent(call, id)))]
    if (dolls.length < 2 || dolls.length > 5)
      throw new Refusal(400, { zh: '请选择 2 到 5 位娃娃', en: 'Choose 2 to 5 dolls' })
    if (rooms.length >= 3)
      throw new Refusal(400, { zh: '最多只能创建 3 个群聊', en: 'You can create up to 3 group chats' })
    const room = newRoom(
      randomUUID(),
      call.body.roomName ?? '',
      dolls.map(doll => doll.agentId),
    )
    rooms.unshift(room)
    return { roomId: room.id, roomName: room.roomName }
  })
  service.on('GET /app/group-chat/rooms/{roomId}', call => describeRoom(call, ownRoom(call)))
  service.on('PUT /app/group-chat/rooms/{roomId}', call => {
    if (call.body.roomName.length > 30)
      throw new Refusal(400, { zh: '群聊名称最多 30 个字', en: 'Use at most 30 characters for the name' })
    ownRoom(call).roomName = call.body.roomName
  })
  service.on('PUT /app/group-chat/rooms/{roomId}/top', call => {
    ownRoom(call).top = call.body.top
  })
  service.on('PUT /app/group-chat/rooms/{roomId}/chat-background', call => {
    if (!isMember(call))
      throw new Refusal(55006, { zh: '群聊背景是会员功能', en: 'Backgrounds are a member feature' })
    ownRoom(call).chatBackgroundUrl = call.body.chatBackgroundUrl
    return call.body
  })
  service.on('DELETE /app/group-chat/rooms/{roomId}', call => {
    const { rooms } = roomsOf(call)
    removeEntry(rooms, ownRoom(call))
  })

  service.on('POST /app/group-chat/sessions', call => {
    const sessionId = randomUUID()
    ownRoom(call, call.body.roomId).sessionIds.push(sessionId)
    return { sessionId }
  })
  service.on('GET /app/group-chat/sessions/{sessionId}/messages', call => {
    const room = sessionRoom(call)
    return { total: room.messages.length, list: room.messages.slice(-Number(call.query.limit ?? 30)) }
  })
  service.on('POST /app/group-chat/sessions/{sessionId}/text', answerText)
  service.on('POST /app/group-chat/sessions/{sessionId}/image', answerImage)
  service.on('POST /app/group-chat/sessions/{sessionId}/audio', answerAudio)
  service.on('POST /app/group-chat/sessions/{sessionId}/auto', talkOn)
  service.on('POST /app/group-chat/sessions/{sessionId}/regenerate', regenerate)
  service.on('POST /app/group-chat/sessions/{sessionId}/recall', recall)
  service.on('POST /app/group-chat/sessions/{sessionId}/messages/delete', call => {
    const room = sessionRoom(call)
    const before = room.messages.length
    room.messages = room.messages.filter(({ id }) => !call.body.ids.includes(id))
    return { deleted: before - room.messages.length }
  })
}
