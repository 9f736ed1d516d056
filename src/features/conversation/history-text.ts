import { parseJson } from '@/utils/format/values'

/** The text of a history record's `content`. */
export function parseHistoryText(content: unknown): string {
  if (typeof content !== 'string') return textInside(content) ?? ''
  if (!content.trim()) return ''
  return textInside(parseJson(content)) ?? content
}

/** Undefined unless the value is an object with a text: a user's message may also look like JSON. */
function textInside(value: unknown): string | undefined {
  const { content, text, question }: Record<string, unknown> = Object(value)
  const found = content || text || question
  return typeof found === 'string' ? found : undefined
}

/** In the text of a gift or gesture, its data follows this marker up to the closing bracket. */
export const plusCardMarker = ' · __PLUS_CARD_V1__:'

/** A message's text for showing outside the chat: of a gift or gesture, only its summary in brackets. */
export function readableHistoryText(content: unknown): string {
  const [text, data] = parseHistoryText(content).split(plusCardMarker)
  return data === undefined ? text.trim() : `${text}]`
}
