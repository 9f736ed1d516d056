import type { ChatHistoryRecord, ChatHistorySession } from '@/api/modules/agent'
import { parseHistoryText } from '@/features/conversation/history-text'
import { estimateDuration } from '@/features/voice/duration'
import type { ChatMessageRecord, Id } from './message'
import { parseHistoryPlusCard } from '../plus/plus-card-text'
import { formatDateTime, parseTime } from '@/utils/format/time'

/** The rows of one session, below a separator with its time. */
export function buildHistoryBlock(
  session: ChatHistorySession,
  records: ChatHistoryRecord[],
  nextId: () => string,
): ChatMessageRecord[] {
  const text = formatDateTime(session.createdAt || records[0]?.createdAt)
  const { sessionId } = session
  return [
    { id: nextId(), type: 'sep', text, sessionId },
    ...records.map(record => ({ ...mapHistoryRecord(record, nextId()), sessionId })),
  ]
}

function mapHistoryRecord(record: ChatHistoryRecord, id: string): ChatMessageRecord {
  const { createdAt, audioId } = record
  const text = parseHistoryText(record.content)
  const base = {
    id,
    role: record.chatType === 1 ? 'me' : 'assistant',
    text,
    createdAt,
    historyIds: toIdList(record.id),
  } as const
  if (base.role === 'me') {
    const card = parseHistoryPlusCard(text, createdAt)
    if (card) return { ...base, type: 'card', text: '', card, wireText: text }
  }
  const imageUrl = extractHistoryImage(record)
  if (record.chatDataType === 3 || imageUrl) return { ...base, type: 'image', imageUrl }
  const audioIds = toIdList(audioId)
  if (audioIds.length) {
    const showText = base.role === 'assistant'
    return { ...base, type: 'voice', audioIds, showText, duration: estimateDuration(text) }
  }
  return { ...base, type: 'text', ...(base.role === 'me' && { wireText: text, ...splitHistoryQuote(text) }) }
}

const toIdList = (id?: Id | null): Id[] => (id === undefined || id === null || id === '' ? [] : [id])

function extractHistoryImage({ imageData, imageUrl, image }: ChatHistoryRecord): string {
  const url = imageData || imageUrl || image
  return typeof url === 'string' && /^(https?:\/\/|data:)/i.test(url) ? url : ''
}

// The quote line of a message, in every language of the app.
const quoteLines = [/^「(?:引用|인용)[：:]\s?(.*)」$/, /^«Цитата:\s?(.*)»$/, /^Re:\s?(.*)$/]

function splitHistoryQuote(text: string): { text: string; quote?: string } {
  const [, line, body] = /^(.*?)\r?\n(.*)$/s.exec(text) ?? []
  for (const form of quoteLines) {
    const quote = form.exec(line)?.[1]
    if (quote) return { text: body, quote }
  }
  return { text }
}

/** The service may store one reply as several rows; those within five minutes are merged. */
export function mergeAssistantHistoryTurns(rows: readonly ChatMessageRecord[]): ChatMessageRecord[] {
  const merged: ChatMessageRecord[] = []
  for (const row of rows) {
    const last = merged.at(-1)
    if (last && isSpoken(last) && isSpoken(row) && isSameTurn(last, row)) join(last, row)
    else merged.push({ ...row })
  }
  return merged
}

const isSpoken = ({ role, type }: ChatMessageRecord) =>
  role === 'assistant' && (type === 'text' || type === 'voice')

function isSameTurn(first: ChatMessageRecord, next: ChatMessageRecord): boolean {
  const [from, to] = [parseTime(first.createdAt), parseTime(next.createdAt)]
  return from === undefined || to === undefined || Math.abs(to - from) <= 300_000
}

function join(first: ChatMessageRecord, next: ChatMessageRecord) {
  first.text += next.text
  first.historyIds = [...first.historyIds!, ...next.historyIds!]
  const audioIds = [...(first.audioIds ?? []), ...(next.audioIds ?? [])]
  if (audioIds.length)
    Object.assign(first, { type: 'voice', audioIds, showText: true, duration: estimateDuration(first.text) })
}
