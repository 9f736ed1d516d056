import { call, segment, upload } from '../call'

export const groupChat = {
  createRoom: call()('POST /app/group-chat/rooms'),
  getRooms: call()('GET /app/group-chat/rooms'),
  getRoom: call()('GET /app/group-chat/rooms/{roomId}'),
  updateRoomBackground: call()(
    'PUT /app/group-chat/rooms/{roomId}/chat-background',
    (chatBackgroundUrl: any) => ({ chatBackgroundUrl }),
  ),
  renameRoom: call()('PUT /app/group-chat/rooms/{roomId}', (roomName: any) => ({ roomName })),
  setRoomTop: call()('PUT /app/group-chat/rooms/{roomId}/top', (top: any) => ({ top })),
  deleteRoom: call()('DELETE /app/group-chat/rooms/{roomId}'),
  createSession: call()('POST /app/group-chat/sessions'),
  getMessages: call()('GET /app/group-chat/sessions/{sessionId}/messages', (page?: any, limit?: any) => ({
    page,
    limit,
  })),
  sendText: call()('POST /app/group-chat/sessions/{sessionId}/text'),
  recall: call()('POST /app/group-chat/sessions/{sessionId}/recall'),
  deleteMessages: call()('POST /app/group-chat/sessions/{sessionId}/messages/delete', (ids: any) => ({
    ids,
  })),
  regenerate: call()('POST /app/group-chat/sessions/{sessionId}/regenerate'),
  autoReply: call()('POST /app/group-chat/sessions/{sessionId}/auto'),
  sendImage: (sessionId: string | number, file: Blob) =>
    upload(`/app/group-chat/sessions/${segment(sessionId)}/image`, file),
  sendAudio: (sessionId: string | number, file: Blob) =>
    upload(`/app/group-chat/sessions/${segment(sessionId)}/audio`, file),
}
