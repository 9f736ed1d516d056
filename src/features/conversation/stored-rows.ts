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

  const questions = open.filter(({ role }) => role === 'me')
  const texts = groupBy(questions.filter(wordsOf), wordsOf)
  // Without words, a message may have any row of its type that the texts leave.
  const others = groupBy(
    questions.filter(question => !wordsOf(question) && !question.isUnclear),
    ({ type }) => type,
  )
  for (const alike of [...texts.values(), ...others.values()]) {
    const [first] = alike
    const start = rows.findLastIndex(row => placeOf(row)! < messages.indexOf(first))
    const own = free.filter(row => isAlike(first, row) && rows.indexOf(row) > start)
    // When there are too few rows, the answered messages have arrived, and of the texts the earlier ones.
    const answered = alike.filter(message => isAnswered(message, messages))
    const candidates = wordsOf(first) || own.length >= alike.length ? [...answered, ...alike] : answered
    const arrived = [...new Set(candidates)].slice(0, own.length)
    const owners = alike.filter(message => arrived.includes(message))
    for (const [index, owner] of owners.entries()) take(owner, [own.at(index - owners.length)!])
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

/**
 * Returns the messages as another device has left them: with the rows that the page lacks, and without those that are
 * gone. Call it after `pairRows`, and while no answer is due.
 */
export function mergeRows<Message extends StoredMessage>(
  messages: readonly Message[],
  rows: readonly Message[],
): Message[] {
  const isStored = matcherOf(rows)
  const isGone = (message: Message) =>
    !isUnknown(message) && !isStored(message) && message.type !== 'recall-tip'
  /** A reply that only this page has: streamed in parts, failed, or stored in other words. */
  const isOwnReply = (message: Message) =>
    !!message.role && !['me', 'system'].includes(message.role) && isUnknown(message)

  // The messages above may be older than the rows.
  const start = Math.max(0, messages.findIndex(isStored))
  const recent = messages.slice(start)
  const merged = [
    ...messages.slice(0, start),
    ...recent.filter((message, at) => {
      const question = recent.slice(0, at).findLast(other => !isOwnReply(other))
      return !isGone((isOwnReply(message) && question) || message)
    }),
  ]
  const owners = new Map(merged.flatMap(message => (message.historyIds ?? []).map(id => [id, message])))
  let at = merged.length
  for (const [place, row] of [...rows.entries()].reverse()) {
    const owner = row.historyIds?.map(id => owners.get(id)).find(Boolean)
    // A separator comes only with the row below it.
    const isMissing = !isUnknown(row) || merged.includes(rows[place + 1])
    if (owner) at = merged.indexOf(owner)
    else if (isMissing) merged.splice(at, 0, row)
  }
  // A separator goes with its last row, and such replies give way to the stored one below them.
  return merged.filter((message, at) => {
    if (message.type === 'sep') return (merged[at + 1] ?? message).type !== 'sep'
    const next = merged.slice(at).find(other => !isOwnReply(other))
    return !(isOwnReply(message) && next?.role === message.role && rows.includes(next!))
  })
}
