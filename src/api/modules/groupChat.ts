/*
 * Manages group chat rooms and the conversation inside them. Room calls work on a `roomId`;
 * `createSession` turns that id into a session, and every call that reads, sends, recalls, deletes
 * or regenerates messages carries the `sessionId` in its path, so the session has to come first.
 * Sending, regenerating and the automatic reply share one result type, whose `turnId` is what
 * `recall` takes back.
 */
import {
  call,
  listCall,
  mapResult,
  omitEmpty,
  upload,
  type Flag,
  type Id,
  type LocalFile,
  type PageQuery,
} from '../call'

/** The audio format of the replies; `replyMode` "text" asks for no audio. */
interface Reply {
  replyFormat?: string
  replyMode?: string
}

export interface GroupRoom {
  id: Id
  roomName?: string | null
  /** Pinned. */
  top?: Flag
  members?: { agentId: Id; agentName?: string | null; agentLogo?: string | null }[] | null
  /** An object path. */
  chatBackgroundUrl?: string | null
}

/**
 * Every field is optional, so a reader must cope with a reply that has neither `content` nor
 * `text`, or that has a clip without a duration.
 */
export interface GroupTurnReply {
  id?: Id
  turnId?: Id
  agentId?: Id
  agentName?: string | null
  agentLogo?: string | null
  content?: string | null
  text?: string | null
  audioUrl?: string | null
  /** Seconds. */
  audioDuration?: number | null
}

/**
 * The user's messages and the replies share this shape, so `senderType` must be checked before an
 * entry is treated as a reply.
 */
export interface GroupHistoryItem extends GroupTurnReply {
  /** 1 = the user. */
  senderType: number
  imageUrl?: string | null
}

export interface GroupTurnResult {
  /** Ties the user's message to the replies that it caused. */
  turnId?: Id
  userMessage?: Pick<GroupHistoryItem, 'id' | 'imageUrl' | 'content'> | null
  /**
   * `replies` and `messages` have the same type and either may be missing or null, so neither can
   * be relied on alone.
   */
  replies?: GroupTurnReply[] | null
  messages?: GroupTurnReply[] | null
  /** The transcript of the user's recording. */
  sttText?: string | null
}

/**
 * `createRoom` may name the new id `roomId` or `id`, and `createSession` likewise `sessionId` or
 * `id`; callers have to accept both. `getMessages` hands back the bare `data`, unlike its
 * neighbours. `recall` takes a turn's id, while `deleteMessages` takes the ids of single messages.
 */
export const groupChat = {
  createRoom: call<{ roomId?: Id; id?: Id; roomName?: string | null } | null>()(
    'POST /app/group-chat/rooms',
    (agentIds: Id[], roomName?: string) => ({
      agentIds,
      ...omitEmpty({ roomName }),
    }),
  ),
  getRooms: listCall<GroupRoom>()('GET /app/group-chat/rooms'),
  getRoom: call<GroupRoom | null>()('GET /app/group-chat/rooms/{roomId}'),
  updateRoomBackground: call<Pick<GroupRoom, 'chatBackgroundUrl'> | null>()(
    'PUT /app/group-chat/rooms/{roomId}/chat-background',
    (chatBackgroundUrl: string) => ({ chatBackgroundUrl }),
  ),
  renameRoom: call<void>()('PUT /app/group-chat/rooms/{roomId}', (roomName: string) => ({ roomName })),
  setRoomTop: call<void>()('PUT /app/group-chat/rooms/{roomId}/top', (top: boolean) => ({ top })),
  deleteRoom: call<void>()('DELETE /app/group-chat/rooms/{roomId}'),

  createSession: call<{ sessionId?: Id; id?: Id } | null>()(
    'POST /app/group-chat/sessions',
    (roomId: Id) => ({ roomId }),
  ),
  getMessages: mapResult(
    listCall<GroupHistoryItem, PageQuery>()('GET /app/group-chat/sessions/{sessionId}/messages'),
    ({ data }) => data,
  ),
  sendText: call<GroupTurnResult | null>({ timeout: 60_000 })(
    'POST /app/group-chat/sessions/{sessionId}/text',
    omitEmpty<Reply & { content: string }>,
  ),
  sendImage: upload<GroupTurnResult | null>()(
    'POST /app/group-chat/sessions/{sessionId}/image',
    (file: LocalFile, fields: Reply & { caption?: string } = {}) => ({
      file,
      part: 'image',
      fields: omitEmpty(fields),
    }),
  ),
  sendAudio: upload<GroupTurnResult | null>()(
    'POST /app/group-chat/sessions/{sessionId}/audio',
    (file: LocalFile, fields: Reply & { format?: string } = {}) => ({
      file,
      part: 'audio',
      fields: omitEmpty(fields),
    }),
  ),
  recall: call<void>()('POST /app/group-chat/sessions/{sessionId}/recall', (turnId: Id) => ({ turnId })),
  deleteMessages: call<{ deleted?: number | null } | null>()(
    'POST /app/group-chat/sessions/{sessionId}/messages/delete',
    (ids: Id[]) => ({
      ids,
    }),
  ),
  regenerate: call<GroupTurnResult | null>({ timeout: 60_000 })(
    'POST /app/group-chat/sessions/{sessionId}/regenerate',
    omitEmpty<Reply & { messageId: Id }>,
  ),
  autoReply: call<GroupTurnResult | null>({ asksLogin: false })(
    'POST /app/group-chat/sessions/{sessionId}/auto',
    (reply: Reply = {}) => omitEmpty(reply),
  ),
}
