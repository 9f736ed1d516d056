import type { Id } from '@/api/call'
import { groupBy } from '@/utils/format/lists'

/**
 * A message of the page, or a row that the service has stored.
 *
 * A message of the user is on its way or stored, or it has `resend` because it did not arrive. A reply is `pending`,
 * complete or `isError`. With `isInterrupted`, a pending one is looked up in the history, a complete one is cut off, and a
 * failed one may still turn up.
 */
export interface StoredMessage {
  role?: string
  type: string
  text: string
  /** Ids of the rows that make up this message; absent as long as they are unknown. */
  historyIds?: Id[]

  // A message of the user:
  /** The text that was sent and stored, where it differs from `text`: with a quote, or of a card. */
  wireText?: string
  /** Sends the message again. */
  resend?: () => unknown
  /** Sent before the history had loaded, which has rows that could be this message's. */
  isUnclear?: boolean

  // A reply:
  /** It has not started. */
  pending?: boolean
  isError?: boolean
  /** The connection was lost before it was complete. */
  isInterrupted?: boolean
}

/** Empty if only the service knows the words, as those of a new recording or of a picture without a caption. */
export const wordsOf = ({ type, text, wireText = text }: StoredMessage) =>
  (type === 'image' ? text : wireText).replace(/\s/g, '')

const isUnknown = ({ historyIds }: StoredMessage) => !historyIds?.length

/** Returns a function that tells whether a message shares a row with one of these. */
const matcherOf = (messages: readonly StoredMessage[]) => {
  const ids = new Set(messages.flatMap(({ historyIds = [] }) => historyIds))
  return ({ historyIds = [] }: StoredMessage) => historyIds.some(id => ids.has(id))
}

/** Whether a row can be that of the user's message. */
const isAlike = (message: StoredMessage, row: StoredMessage) =>
  row.role === 'me' && (wordsOf(message) ? wordsOf(row) === wordsOf(message) : row.type === message.type)

/** Whether a reply follows the message, so that it must have arrived. */
function isAnswered<Message extends StoredMessage>(message: Message, messages: readonly Message[]) {
  const next = messages.at(messages.indexOf(message) + 1)
  return !message.resend && !!next?.role && next.role !== 'me' && !next.pending && !next.isError
}

/** The last consecutive rows that together have the words of the reply. */
function lastRun<Message extends StoredMessage>(reply: Message, rows: readonly Message[]): Message[] {
  const words = wordsOf(reply)
  for (let end = rows.length; words && end > 0; end--) {
    let start = end
    let joined = ''
    while (start > 0 && rows[start - 1].role === reply.role && joined.length < words.length)
      joined = wordsOf(rows[--start]) + joined
    if (joined === words) return rows.slice(start, end)
  }
  return []
}

/**
 * Groups the user's messages that could have the same rows: by their words, and those without words by type. The latter
 * come last, because they may have any row of their type that the texts leave.
 */
function groupAlike<Message extends StoredMessage>(questions: readonly Message[]): Message[][] {
  const texts = groupBy(questions.filter(wordsOf), wordsOf)
  const others = questions.filter(question => !wordsOf(question) && !question.isUnclear)
  return [...texts.values(), ...groupBy(others, ({ type }) => type).values()]
}

/**
 * The messages of such a group that have arrived, judging by its number of rows. If there are too few, these are the
 * answered ones, and then the earliest texts.
 */
function arrivedOf<Message extends StoredMessage>(
  alike: Message[],
  rowCount: number,
  messages: readonly Message[],
): Message[] {
  if (rowCount >= alike.length) return alike
  const answered = alike.filter(message => isAnswered(message, messages))
  const likely = wordsOf(alike[0]) ? [...new Set([...answered, ...alike])] : answered
  const arrived = likely.slice(0, rowCount)
  return alike.filter(message => arrived.includes(message))
}

/**
 * Gives the messages their `historyIds`, and returns the rows that remain. A reply may have several consecutive rows; a
 * message of the user has one, which follows those that the page knew above it.
 */
export function pairRows<Message extends StoredMessage>(
  messages: readonly Message[],
  rows: readonly Message[],
): Message[] {
  const places = new Map(messages.flatMap(({ historyIds = [] }, place) => historyIds.map(id => [id, place])))
  const placeOf = ({ historyIds = [] }: Message) => places.get(historyIds[0])
  let free = rows.filter(row => !isUnknown(row) && placeOf(row) === undefined)
  const open = messages.filter(
    message => isUnknown(message) && !message.pending && !message.isError && !message.isInterrupted,
  )

  function take(message: Message, own: Message[]) {
    if (own.length)
      Object.assign(message, { historyIds: own.flatMap(row => row.historyIds!), resend: undefined })
    free = free.filter(row => !own.includes(row))
  }
  for (const reply of open.filter(({ role }) => role !== 'me').reverse()) take(reply, lastRun(reply, free))

  for (const alike of groupAlike(open.filter(({ role }) => role === 'me'))) {
    const [first] = alike
    const start = rows.findLastIndex(row => placeOf(row)! < messages.indexOf(first))
    const own = free.filter(row => isAlike(first, row) && rows.indexOf(row) > start)
    const arrived = arrivedOf(alike, own.length, messages)
    for (const [index, message] of arrived.entries()) take(message, [own.at(index - arrived.length)!])
  }
  return free
}

/**
 * The row of a message whose response was lost; undefined if the service lacks it. Throws while it may be either this
 * message's or another one's.
 */
export function findRow<Message extends StoredMessage>(
  message: Message,
  messages: readonly Message[],
  rows: readonly Message[],
): Message | undefined {
  const free = pairRows(messages, rows)
  if (!isUnknown(message)) return rows.find(matcherOf([message]))
  if (message.isUnclear || (!wordsOf(message) && free.some(row => isAlike(message, row))))
    throw new Error('Several messages may have this row')
  return undefined
}

/** Returns the rows of the history that are above the messages, which were sent before it had loaded. */
export function rowsAbove<Message extends StoredMessage>(
  messages: readonly Message[],
  rows: readonly Message[],
): readonly Message[] {
  for (const message of messages)
    message.isUnclear = isUnknown(message) && !wordsOf(message) && rows.some(row => isAlike(message, row))
  pairRows(messages, rows)
  const first = rows.findIndex(matcherOf(messages))
  return first < 0 ? rows : rows.slice(0, first)
}

/** A reply that only this page has: streamed in parts, failed, or stored in other words. */
const isOwnReply = (message: StoredMessage) =>
  !!message.role && !['me', 'system'].includes(message.role) && isUnknown(message)

/** Leaves out what the service no longer has. The page's own replies go with the message above them. */
function withoutDeleted<Message extends StoredMessage>(
  messages: readonly Message[],
  rows: readonly Message[],
) {
  const isStored = matcherOf(rows)
  const isGone = (message: Message) =>
    !isUnknown(message) && !isStored(message) && message.type !== 'recall-tip'
  const start = Math.max(0, messages.findIndex(isStored)) // the messages above may be older than the rows
  return messages.filter((message, at) => {
    if (at < start) return true
    if (!isOwnReply(message)) return !isGone(message)
    const above = messages.slice(start, at).findLast(other => !isOwnReply(other))
    return !above || !isGone(above)
  })
}

/** Adds the rows that the page lacks, each above the next one that it has. */
function withMissing<Message extends StoredMessage>(messages: readonly Message[], rows: readonly Message[]) {
  const merged = [...messages]
  const owners = new Map(messages.flatMap(message => (message.historyIds ?? []).map(id => [id, message])))
  let at = merged.length
  for (const [place, row] of [...rows.entries()].reverse()) {
    const owner = row.historyIds?.map(id => owners.get(id)).find(Boolean)
    // A separator comes only with the row below it.
    const isMissing = !isUnknown(row) || merged.includes(rows[place + 1])
    if (owner) at = merged.indexOf(owner)
    else if (isMissing) merged.splice(at, 0, row)
  }
  return merged
}

/**
 * Returns the messages as another device has left them: with the rows that the page lacks, and without those that are
 * gone. Call it after `pairRows`, and while no answer is due.
 */
export function mergeRows<Message extends StoredMessage>(
  messages: readonly Message[],
  rows: readonly Message[],
): Message[] {
  const merged = withMissing(withoutDeleted(messages, rows), rows)
  return merged.filter((message, at) => {
    // A separator goes with its last row.
    if (message.type === 'sep') return (merged[at + 1] ?? message).type !== 'sep'
    if (!isOwnReply(message)) return true
    // The page's own reply gives way to the stored one below it.
    const next = merged.slice(at).find(other => !isOwnReply(other))
    return !next || next.role !== message.role || !rows.includes(next)
  })
}
