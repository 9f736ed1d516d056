import type { RegenVersion } from '@/api/modules/appChat'
import type { MessageListOf } from '@/features/conversation/message-list'
import type { StoredMessage } from '@/features/conversation/stored-rows'
import type { PlusCard } from '../plus/plus-card-text'

export type Id = string | number

/**
 * One row of the conversation. Records are mutated, never replaced, so a streaming bubble keeps its identity and only
 * its row re-renders.
 */
export interface ChatMessageRecord extends StoredMessage {
  /** "m1", "m2" … for messages of this visit, "h1" … for history. */
  readonly id: string
  /** Absent on a separator. */
  role?: 'me' | 'assistant'
  type: 'text' | 'voice' | 'image' | 'card' | 'sep' | 'recall-tip'
  /** Of a row from the history. */
  sessionId?: string
  /** The quoted text. */
  quote?: string
  /** The service blocked the user's message. */
  undelivered?: boolean
  /** This reply replaces one that the service withdrew. */
  regenerated?: boolean
  /** A subtitle of a voice call. */
  callSubtitle?: boolean
  /** A voice message shows its transcript. */
  showText?: boolean
  /** Audio URLs, in order. */
  clips?: string[]
  /** s */
  duration?: number
  imageUrl?: string
  card?: PlusCard
  /** Audio ids of a history message; resolved into `clips` on the first play. */
  audioIds?: Id[]
  /** All versions of a regenerated reply. */
  regenVersions?: RegenVersion[]
  createdAt?: string | number
}

export type MessageList = MessageListOf<ChatMessageRecord>

const isMessage = ({ type }: ChatMessageRecord) => type !== 'sep' && type !== 'recall-tip'

export const isFinal = ({ pending, isError }: ChatMessageRecord) => !pending && !isError

export const latestUserMessage = (messages: readonly ChatMessageRecord[]): ChatMessageRecord | undefined =>
  messages.findLast(message => message.role === 'me' && isMessage(message))

/**
 * Belongs to the text chat of this visit. In the history each reply follows its own message, and in a call a new message
 * ends the reply. What never arrived has none.
 */
const isLive = ({ sessionId, callSubtitle, resend }: ChatMessageRecord) =>
  !sessionId && !callSubtitle && !resend

/**
 * The user's last message and its reply: what can be regenerated, edited or sent again. Empty when that message was
 * recalled or never delivered. The doll may have written again since; `replies` are all that a new reply replaces, which
 * are those above the next separator.
 */
export function latestExchangeOf(messages: readonly ChatMessageRecord[]): {
  question?: ChatMessageRecord
  reply?: ChatMessageRecord
  replies: ChatMessageRecord[]
} {
  const at = messages.findLastIndex(({ role }) => role === 'me')
  const question = messages.at(at)
  if (at < 0 || !isMessage(question!) || question!.resend) return { replies: [] }
  const end = messages.findIndex(({ type }, index) => index > at && type === 'sep')
  const below = messages.slice(at + 1, end < 0 ? undefined : end)
  // Messages sent in a row are answered one by one, below the last of them. Some of these replies may be missing.
  const isSentHere = (message: ChatMessageRecord) => message.role === 'me' && isLive(message)
  const earlier = at - 1 - messages.findLastIndex((message, index) => index < at && !isSentHere(message))
  const skipped = Math.min(earlier, below.filter(isLive).length - 1)
  const replies = below.slice(Math.max(0, skipped))
  return { question, reply: replies.find(isFinal) ?? replies[0], replies }
}

/** The text of a message as the service stores it. */
export const wireTextOf = ({ text, wireText = text }: ChatMessageRecord) => wireText

export const shortText = (text: string, length = 30) =>
  text.length > length ? text.slice(0, length) + '...' : text
