import { call, omitEmpty, upload, type Id, type LocalFile } from '../call'

/** The audio format of the replies; `replyMode` "text" asks for no audio. */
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
  sendImage: upload()(
    'POST /app/group-chat/sessions/{sessionId}/image',
    (file: LocalFile, fields: Reply & { caption?: string } = {}) => ({
      file,
      part: 'image',
      fields: omitEmpty(fields),
    }),
  ),
  sendAudio: upload()(
    'POST /app/group-chat/sessions/{sessionId}/audio',
    (file: LocalFile, fields: Reply & { format?: string } = {}) => ({
      file,
      part: 'audio',
      fields: omitEmpty(fields),
    }),
  ),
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
