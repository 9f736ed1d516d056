import type { ChatMessageRecord, Id } from './message'

const compactText = ({ text, wireText = text }: ChatMessageRecord) => wireText.replace(/\s/g, '')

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
