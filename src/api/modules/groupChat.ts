import { call, omitEmpty, segment, upload, type Id, type LocalFile } from '../call'

/** How the dolls answer: the form of their voice, and "text" for none. */
interface Reply {
  replyFormat?: string
  replyMode?: string
}

export const groupChat = {
  createRoom: call()('POST /app/group-chat/rooms', (agentIds: Id[], roomName?: string) => ({
    agentIds,
    ...omitEmpty({ roomName }),
  })),
  getRooms: call()('GET /app/group-chat/rooms'),
  getRoom: call()('GET /app/group-chat/rooms/{roomId}'),
  updateRoomBackground: call()(
    'PUT /app/group-chat/rooms/{roomId}/chat-background',
    (chatBackgroundUrl: string) => ({ chatBackgroundUrl }),
  ),
  renameRoom: call()('PUT /app/group-chat/rooms/{roomId}', (roomName: string) => ({ roomName })),
  setRoomTop: call()('PUT /app/group-chat/rooms/{roomId}/top', (top: boolean) => ({ top })),
  deleteRoom: call()('DELETE /app/group-chat/rooms/{roomId}'),

  createSession: call()('POST /app/group-chat/sessions', (roomId: Id) => ({ roomId })),
  getMessages: call()('GET /app/group-chat/sessions/{sessionId}/messages'),
  sendText: call()('POST /app/group-chat/sessions/{sessionId}/text', omitEmpty<Reply & { content: string }>),
  sendImage: async (sessionId: Id, file: LocalFile, fields: Reply & { caption?: string } = {}) =>
    upload(`/app/group-chat/sessions/${segment(sessionId)}/image`, file, {
      part: 'image',
      fields: omitEmpty(fields),
    }),
  sendAudio: async (sessionId: Id, file: LocalFile, fields: Reply & { format?: string } = {}) =>
    upload(`/app/group-chat/sessions/${segment(sessionId)}/audio`, file, {
      part: 'audio',
      fields: omitEmpty(fields),
    }),
  recall: call()('POST /app/group-chat/sessions/{sessionId}/recall', (turnId: Id) => ({ turnId })),
  deleteMessages: call()('POST /app/group-chat/sessions/{sessionId}/messages/delete', (ids: Id[]) => ({
    ids,
  })),
  regenerate: call()(
    'POST /app/group-chat/sessions/{sessionId}/regenerate',
    omitEmpty<Reply & { messageId: Id }>,
  ),
  autoReply: call()('POST /app/group-chat/sessions/{sessionId}/auto', (reply: Reply = {}) =>
    omitEmpty(reply),
  ),
}
