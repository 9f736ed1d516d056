import type { VoiceReply } from '@/api/modules/appChat'
import { isFinal, wireTextOf, type ChatMessageRecord, type Id } from './message'

const compactText = (message: ChatMessageRecord) => wireTextOf(message).replace(/\s/g, '')

/**
 * Assigns history ids to the messages of this visit by matching texts from the newest to the oldest, so that
 * identical messages get different rows. Rows that are already assigned are skipped.
 */
export function pairStoredRows(messages: readonly ChatMessageRecord[], stored: ChatMessageRecord[]) {
  const known = new Set(messages.flatMap(message => message.historyIds ?? []))
  const free = stored.filter(({ historyIds }) => historyIds?.length && !known.has(historyIds[0]))
  for (const message of [...messages].reverse()) {
    const text = compactText(message)
    if (!text || message.historyIds?.length || message.pending || message.isError) continue
    const ids = takeLast(free, message.role, text)
    if (ids) message.historyIds = ids
  }
}

/** A user message is one row; a reply may be several consecutive rows. */
function takeLast(
  rows: ChatMessageRecord[],
  role: ChatMessageRecord['role'],
  text: string,
): Id[] | undefined {
  for (let end = rows.length; end > 0; end--) {
    let start = end
    let joined = ''
    do joined = compactText(rows[--start]) + joined
    while (start > 0 && role === 'assistant' && rows[start - 1].role === role && joined.length < text.length)
    if (rows[end - 1].role === role && joined === text)
      return rows.splice(start, end - start).flatMap(row => row.historyIds!)
  }
  return undefined
}

/** A message of the user and its reply, as the service has stored them. */
export interface StoredTurn extends VoiceReply {
  /** Undefined as long as the doll has not answered. */
  replyText?: string
  audioIds?: Id[]
  /** Of a picture. */
  imageUrl?: string
}

/**
 * Finds a message of the user among the rows of the latest session; undefined when the service lacks it. The same text
 * may have been said before, so only rows after the reply that the page shows above the message count.
 */
export function findStoredTurn(
  message: ChatMessageRecord,
  messages: readonly ChatMessageRecord[],
  rows: readonly ChatMessageRecord[],
): StoredTurn | undefined {
  const text = compactText(message)
  const above = messages
    .slice(0, messages.indexOf(message))
    .findLast(other => other.role === 'assistant' && isFinal(other) && compactText(other))
  const start = rows.findLastIndex(
    row => above && row.role === 'assistant' && compactText(row).endsWith(compactText(above)),
  )
  const at = rows.findIndex(
    (row, index) =>
      index > start && row.role === 'me' && (text ? compactText(row) === text : row.type === message.type),
  )
  if (at < 0) return undefined
  const next = rows.at(at + 1)
  const reply = next?.role === 'assistant' ? { replyText: next.text, audioIds: next.audioIds } : {}
  return { sttText: rows[at].text, imageUrl: rows[at].imageUrl, ...reply }
}
