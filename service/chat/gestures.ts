import { ownAgent } from '../agents'
import type { Call } from '../service'
import offers from './offers.json'

const marker = ' · __PLUS_CARD_V1__:'

/** What a gesture is to the doll that hears of it, and the words that go with it; nothing for other texts. */
export function readGesture(text: string) {
  const [, record] = text.split(marker)
  if (!record) return undefined
  const { kind, outcome, title, note } = JSON.parse(decodeURIComponent(record.slice(0, record.indexOf(']'))))
  const topics = { hb: 'packet', treat: 'treat', loc: 'place', inv: 'invited', vow: 'promised' } as const
  const topic =
    kind === 'pay' ? (outcome === 'back' ? 'returned' : 'kept') : topics[kind as keyof typeof topics]
  return { topic, words: String(title ?? note) } as const
}

/** The most that each doll keeps, by its character; the others are easy to please. */
const limits: Record<string, number> = { '2001': 100, '2002': 520, '3003': 66, '2004': 52, '2005': 88 }

export function judgeTransfer(call: Call) {
  const { agentId, oriId } = ownAgent(call, call.body.agentId)
  const limit = limits[agentId] ?? limits[oriId ?? ''] ?? 200
  return { outcome: call.body.amount > limit ? 'RETURNED' : 'KEPT' }
}

let offered = 0

/** Two things to offer, others every time. */
export function suggestActions({ body, locale }: Call) {
  const list = offers[locale as keyof typeof offers][body.actionType as 'treat']
  return {
    options: [0, 1].map(() => {
      const [title, description, icon] = list[offered++ % list.length]
      return { title, description, icon }
    }),
  }
}
