import { call, pageCall, type Id, type PageQuery } from '../call'
import type { DollPictures } from './agent'

/** One entry of the user's message list. Where fields are alternatives, the first present one counts. */
export interface UserMessage extends DollPictures {
  id: Id
  /** 1 an interaction, 2 a system message. */
  type?: number
  /** What the message is about: "user_follow", "murmur_reply", "notice" … */
  sourceType?: string | null
  /** The user, doll, post or other subject that `sourceType` implies; 0 is a valid id. */
  sourceId?: Id | null
  agentId?: Id | null
  senderAgentId?: Id | null
  /** 0 unread, 1 read. */
  readStatus?: number | string
  title?: string | null
  content?: string | null
  /** A quoted text, or a notice's body: plain text, markup, or a layout as an object or as JSON. */
  detailContent?: string | object | null
  createDate?: string | null
  noticeId?: Id | null
  targetType?: unknown
  senderAvatar?: string | null

  senderName?: string | null
  agentName?: string | null
  sourceName?: string | null
  fromName?: string | null

  /** The owner of the acting doll, if it is somebody else's. */
  ownerName?: string | null
  ownerNickname?: string | null
  agentOwnerName?: string | null

  quoteContent?: string | null
  murmurContent?: string | null

  murmurImage?: string | null
  sourceImage?: string | null
  thumbnail?: string | null
}

interface MessageQuery extends PageQuery {
  type?: number
  category?: 'murmur' | 'comment'
  readStatus?: number
}

export const message = {
  getList: pageCall<UserMessage, MessageQuery>()('GET /user/messages'),
  getUnreadCount: call<number>()('GET /user/messages/unread-count'),
  markRead: call<void>({ asksLogin: false })('PUT /user/messages/{id}/read'),
  markAllRead: call<void>()('PUT /user/messages/read-all'),
}
