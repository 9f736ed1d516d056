import { ownAgent } from '../agents'
import type { CallTo } from '../service'
import { slice } from '../state'
import offers from './offers.json'

const marker = ' · __PLUS_CARD_V1__:'

/** The reply topic and the caption of a gift card's message; undefined for ordinary text. */
export function readGesture(text: string) {
  const [, record] = text.split(marker)
  if (!record) return undefined
  const { kind, outcome, title, note } = JSON.parse(decodeURIComponent(record.slice(0, record.indexOf(']'))))
  const topics = { hb: 'packet', treat: 'treat', loc: 'place', inv: 'invited', vow: 'promised' } as const
  const topic =
    kind === 'pay' ? (outcome === 'back' ? 'returned' : 'kept') : topics[kind as keyof typeof topics]
  return { topic, words: String(title ?? note) } as const
}

/** The largest transfer that each doll accepts. */
const limits: Record<string, number> = { '2001': 100, '2002': 520, '3003': 66, '2004': 52, '2005': 88 }

export function judgeTransfer(call: CallTo<'POST /app/chat/transfer/judge'>) {
  const { agentId, oriId } = ownAgent(call, call.body.agentId)
  const limit = limits[agentId] ?? limits[oriId ?? ''] ?? 200
  return { outcome: Number(call.body.amount) > limit ? 'RETURNED' : 'KEPT' } as const
}

const rotationOf = slice(() => ({ next: 0 }))

/** Suggests two options, different ones each time. */
export function suggestActions(call: CallTo<'POST /app/chat/action-suggestions'>) {
  const { body, locale } = call
  const list = offers[locale as keyof typeof offers][body.actionType as 'treat']
  return {
    options: [0, 1].map(() => {
      const [title, description, icon] = list[rotationOf(call).next++ % list.length]
      return { title, description, icon }
    }),
  }
}
