import type { ChatMessageRecord, Id } from './message'
import { parseHistoryPlusCard } from '../plus/plus-card-text'
import { estimateDuration } from '../turns/reply-audio'
import { formatDateTime, parseTime } from '@/utils/format/time'

/** One entry of a conversation as the service keeps it. */
export interface ChatHistoryRecord {
  id?: Id | null
  /** 1 = said by the user. */
  chatType?: number
  /** A text, or a record (also as JSON) that holds it. */
  content?: unknown
  /** 3 = a picture. */
  chatDataType?: number
  imageData?: string
  imageUrl?: string
  image?: string
  audioId?: Id | null
  createdAt?: string | number
}

export interface ChatHistorySession {
  sessionId?: string
  createdAt?: string | number
}

/** One session as rows of the list: its time, then what was said, the doll's split answers in one piece. */
export function buildHistoryBlock(
  session: ChatHistorySession,
  records: ChatHistoryRecord[],
  nextId: () => string,
): ChatMessageRecord[] {
  const rows = records.map(record => mapHistoryRecord(record, nextId()))
  const text = formatDateTime(session.createdAt || records[0]?.createdAt)
  return [{ id: nextId(), type: 'sep', text }, ...mergeAssistantHistoryTurns(rows)]
}

export function mapHistoryRecord(record: ChatHistoryRecord, id: string): ChatMessageRecord {
  const { createdAt, audioId } = record
  const text = parseHistoryText(record.content)
  const base = {
    id,
    role: record.chatType === 1 ? 'me' : 'assistant',
    text,
    createdAt,
    historyIds: filled(record.id),
  } as const
  if (base.role === 'me') {
    const card = parseHistoryPlusCard(text, createdAt)
    if (card) return { ...base, type: 'card', text: '', card, wireText: text }
  }
  const imageUrl = extractHistoryImage(record)
  if (record.chatDataType === 3 || imageUrl) return { ...base, type: 'image', imageUrl }
  const audioIds = filled(audioId)
  if (audioIds.length) {
    const showText = base.role === 'assistant'
    return { ...base, type: 'voice', audioIds, showText, duration: estimateDuration(text) }
  }
  return { ...base, type: 'text', ...(base.role === 'me' && splitHistoryQuote(text)) }
}

const filled = (id?: Id | null): Id[] => (id === undefined || id === null || id === '' ? [] : [id])

function extractHistoryImage({ imageData, imageUrl, image }: ChatHistoryRecord): string {
  const address = imageData || imageUrl || image
  return typeof address === 'string' && /^(https?:\/\/|data:)/i.test(address) ? address : ''
}

function parseHistoryText(content: unknown): string {
  if (typeof content !== 'string') return textInside(content) ?? ''
  if (!content.trim()) return ''
  try {
    return textInside(JSON.parse(content)) ?? content
  } catch {
    return content
  }
}

/** Nothing when the value is no record with a text: what a user typed may look like JSON, too. */
function textInside(value: any): string | undefined {
  const found = value?.content || value?.text || value?.question
  return typeof found === 'string' ? found : undefined
}

// The first line of a message that answers to another one, in every language of the app.
const quoteLines = [/^「(?:引用|인용)[：:]\s?(.*)」$/, /^«Цитата:\s?(.*)»$/, /^Re:\s?(.*)$/]

function splitHistoryQuote(text: string): { text: string; quote?: string } {
  const [, line, body] = /^(.*?)\r?\n(.*)$/s.exec(text) ?? []
  for (const form of quoteLines) {
    const quote = form.exec(line)?.[1]
    if (quote) return { text: body, quote }
  }
  return { text }
}

/** The service may keep one answer as several rows within five minutes: they become one bubble again. */
function mergeAssistantHistoryTurns(rows: ChatMessageRecord[]): ChatMessageRecord[] {
  const merged: ChatMessageRecord[] = []
  for (const row of rows) {
    const last = merged.at(-1)
    if (last && isSpoken(last) && isSpoken(row) && isSameTurn(last, row)) join(last, row)
    else merged.push(row)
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
