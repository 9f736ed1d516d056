import type { ChatMessageRecord, Id } from './message'

const bare = ({ text, wireText = text }: ChatMessageRecord) => wireText.replace(/\s/g, '')

/**
 * Tells what was said on this page which rows the service keeps it in: the last message is in the last rows that say
 * the same, and so on upwards, so that of equal messages each finds its own. Rows that belong to a message already
 * are left out.
 */
export function pairStoredRows(messages: readonly ChatMessageRecord[], stored: ChatMessageRecord[]) {
  const known = new Set(messages.flatMap(message => message.historyIds ?? []))
  const free = stored.filter(({ historyIds }) => historyIds?.length && !known.has(historyIds[0]))
  for (const message of [...messages].reverse()) {
    const text = bare(message)
    if (!text || message.historyIds?.length || message.pending || message.isError) continue
    const ids = takeLast(free, message.role, text)
    if (ids) message.historyIds = ids
  }
}

/** The user's words lie in one row, an answer in one or in several that follow each other. */
function takeLast(
  rows: ChatMessageRecord[],
  role: ChatMessageRecord['role'],
  text: string,
): Id[] | undefined {
  for (let end = rows.length; end > 0; end--) {
    let start = end
    let said = ''
    do said = bare(rows[--start]) + said
    while (start > 0 && role === 'assistant' && rows[start - 1].role === role && said.length < text.length)
    if (rows[end - 1].role === role && said === text)
      return rows.splice(start, end - start).flatMap(row => row.historyIds!)
  }
  return undefined
}
