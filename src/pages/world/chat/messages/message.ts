import type { RegenVersion } from '@/api/modules/appChat'
import type { MessageListOf } from '@/features/conversation/message-list'
import type { PlusCard } from '../plus/plus-card-text'

export type Id = string | number

/**
 * One row of the conversation. Records are mutated, never replaced, so a streaming bubble keeps its identity and only
 * its row re-renders.
 */
export interface ChatMessageRecord {
  /** "m1", "m2" … for messages of this visit, "h1" … for history. */
  readonly id: string
  /** Absent on a separator. */
  role?: 'me' | 'assistant'
  type: 'text' | 'voice' | 'image' | 'card' | 'sep' | 'recall-tip'
  text: string
  /** The quoted text. */
  quote?: string
  /** The reply has not started. */
  pending?: boolean
  isError?: boolean
  /** On a pending or failed reply: the text that was sent, as long as the service has not begun to answer it. */
  unansweredText?: string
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
  /** The text that was sent and stored, where it differs from `text`. */
  wireText?: string
  /** Audio ids of a history message; resolved into `clips` on the first play. */
  audioIds?: Id[]
  /** Ids of the history rows that make up this message. */
  historyIds?: Id[]
  /** All versions of a regenerated reply. */
  regenVersions?: RegenVersion[]
  createdAt?: string | number
}

export type MessageList = MessageListOf<ChatMessageRecord>

const isMessage = ({ type }: ChatMessageRecord) => type !== 'sep' && type !== 'recall-tip'

export const isFinal = ({ pending, isError }: ChatMessageRecord) => !pending && !isError

export const latestUserMessage = (messages: readonly ChatMessageRecord[]): ChatMessageRecord | undefined =>
  messages.findLast(message => message.role === 'me' && isMessage(message))

/** The reply to the latest user message, if there is one. */
export function latestReply(messages: readonly ChatMessageRecord[]): ChatMessageRecord | undefined {
  const last = messages.findLast(isMessage)
  return last?.role === 'assistant' ? last : undefined
}

export const shortText = (text: string, length = 30) =>
  text.length > length ? text.slice(0, length) + '...' : text
