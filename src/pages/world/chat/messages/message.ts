import type { RegenVersion } from '@/features/conversation/RegenHistoryDialog.vue'
import type { PlusCard } from '../plus/plus-card-text'

export type Id = string | number

/**
 * One row of the conversation. Records are changed in place, never replaced: a bubble keeps its identity while it
 * fills, and the change touches that row only.
 */
export interface ChatMessageRecord {
  /** "m1", "m2" … for what happens on this page, "h1" … for what the service kept. */
  readonly id: string
  /** Absent on a separator. */
  role?: 'me' | 'assistant'
  type: 'text' | 'voice' | 'image' | 'card' | 'sep' | 'recall-tip'
  text: string
  /** What the user's message answers to. */
  quote?: string
  /** The doll has not begun to answer. */
  pending?: boolean
  isError?: boolean
  /** On a pending or failed reply: the text that was sent, as long as the service has not begun to answer it. */
  unansweredText?: string
  /** The service held the user's message back. */
  undelivered?: boolean
  /** The service withdrew the first answer and wrote this one. */
  regenerated?: boolean
  /** Said in a voice call. */
  callSubtitle?: boolean
  /** A voice message also shows what it says. */
  showText?: boolean
  /** Playable addresses, in order. */
  clips?: string[]
  /** s */
  duration?: number
  imageUrl?: string
  card?: PlusCard
  /** What the doll heard, where it is not the text: the service keeps it so. */
  wireText?: string
  /** The service's audio of an earlier message; `clips` once they were asked for. */
  audioIds?: Id[]
  /** The service's rows behind this one. */
  historyIds?: Id[]
  /** What the doll said in this place, where the service keeps more than one answer. */
  regenVersions?: RegenVersion[]
  createdAt?: string | number
}

const isMessage = ({ type }: ChatMessageRecord) => type !== 'sep' && type !== 'recall-tip'

/** It stands as it is: neither waited for nor failed. */
export const isFinal = ({ pending, isError }: ChatMessageRecord) => !pending && !isError

/** The user's last message. */
export const latestUserMessage = (messages: readonly ChatMessageRecord[]): ChatMessageRecord | undefined =>
  messages.findLast(message => message.role === 'me' && isMessage(message))

/** The doll's answer to it; absent while there is none. */
export function latestReply(messages: readonly ChatMessageRecord[]): ChatMessageRecord | undefined {
  const last = messages.findLast(isMessage)
  return last?.role === 'assistant' ? last : undefined
}

export const shortText = (text: string, length = 30) =>
  text.length > length ? text.slice(0, length) + '...' : text
