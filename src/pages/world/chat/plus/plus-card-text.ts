import { plusCardMarker as marker } from '@/features/conversation/history-text'
import { t } from '@/texts'
import { formatClock, parseTime } from '@/utils/format/time'

/** What the plus panel sends: a transfer, red packet, treat, location, invitation or promise. */
export type PlusGesture =
  | {
      kind: 'pay'
      amount: string
      note: string
      /** Whether the doll kept the money. */ outcome?: 'taken' | 'back'
    }
  | {
      kind: 'hb'
      /** The type's name in the sender's language. */ type: string
      amount: string
      note: string
    }
  | { kind: 'treat' | 'loc' | 'inv' | 'vow'; title: string; desc: string; emoji: string }

export type PlusKind = PlusGesture['kind']

/** A gesture as the list shows it. */
export interface PlusCard {
  kind: PlusKind
  outcome?: 'taken' | 'back'
  /** One or two characters that replace the kind's icon. */
  emoji?: string
  kicker?: string
  big: string
  note?: string
  /** The amount in an opened red packet. */
  inside?: string
  foot?: string
  /** Undefined once the card is settled. */
  decision?: 'pending' | 'resolving'
}

// ---- amounts ------------------------------------------------------------------------------------------

/** Cleans an amount while it is typed. Some keyboards have a comma instead of a point. */
export function sanitizeAmountInput(value: string, max: number): string {
  const [yuan, ...rest] = value
    .replaceAll(',', '.')
    .replace(/[^\d.]/g, '')
    .split('.')
  const whole = yuan.replace(/^0+(?=\d)/, '')
  const text = rest.length ? `${whole || 0}.${rest.join('').slice(0, 2)}` : whole
  return Number(text) > max ? String(max) : text
}

/** Returns the amount with two decimals, or an empty string when it is invalid. */
export function normalizeAmount(value: string, max: number): string {
  const text = value.trim()
  const cents = /^\d+(\.\d{0,2})?$/.test(text) ? Math.round(Number(text) * 100) : 0
  return cents > 0 && cents <= max * 100 ? (cents / 100).toFixed(2) : ''
}

// ---- cards --------------------------------------------------------------------------------------------

/** The card after the doll's decision; its time defaults to now. */
export function settledCard(gesture: PlusGesture, at?: unknown): PlusCard {
  const { kind } = gesture
  const time = formatClock(parseTime(at) ?? Date.now()).replace(/^0/, '')
  if (kind === 'pay') {
    const { amount, note, outcome } = gesture
    const foot = t(outcome === 'back' ? 'chat.plusPayFootBack' : 'chat.plusPayFootTaken', { time })
    return { kind, outcome, big: `¥${amount}`, note, foot }
  }
  if (kind === 'hb') {
    const { type, amount, note } = gesture
    const foot = t('chat.plusHbFootOpened', { amount })
    return { kind, big: note || type, note: `${type} · ¥${amount}`, inside: `¥${amount}`, foot }
  }
  const { title: big, desc: note, emoji } = gesture
  const own: Record<typeof kind, Partial<PlusCard>> = {
    treat: { foot: t('chat.plusTreatFoot') },
    loc: {},
    inv: { kicker: t('chat.plusInvKicker'), foot: t('chat.plusInvFootAccepted', { time }) },
    vow: { kicker: t('chat.plusVowKicker'), foot: t('chat.plusVowFoot') },
  }
  return { kind, big, note, emoji, ...own[kind] }
}

/** The card before the doll's decision. */
export const waitingCard = (gesture: PlusGesture): PlusCard => ({
  ...settledCard(gesture),
  outcome: undefined,
  inside: undefined,
  foot: { pay: t('chat.plusPayFootPending'), hb: t('chat.plusHbFootPending') }[gesture.kind as string],
  decision: 'pending',
})

// ---- the text sent to the service ----

/** A summary in brackets with the data that restores the card from history, followed by a reply instruction. */
export function wireText(gesture: PlusGesture): string {
  const { kind } = gesture
  const name = kind === 'pay' ? (gesture.outcome === 'back' ? 'payBack' : 'payTaken') : kind
  const text = t(`chat.plusWire${name[0].toUpperCase()}${name.slice(1)}`, gesture)
  const end = text.lastIndexOf(']')
  return (
    text.slice(0, end) +
    marker +
    encodeURIComponent(JSON.stringify({ version: 1, ...gesture })) +
    text.slice(end)
  )
}

/** Restores a card from a history text; null for an ordinary message. */
export function parseHistoryPlusCard(text: string, createdAt: unknown): PlusCard | null {
  const gesture = readGesture(parseMarkedHistoryPlusCard(text) ?? parseLegacyHistoryPlusCard(text))
  return gesture && settledCard(gesture, createdAt)
}

function parseMarkedHistoryPlusCard(text: string): object | null {
  const [, rest] = text.split(marker)
  const end = rest?.indexOf(']') ?? -1
  if (end < 0) return null
  try {
    const payload = JSON.parse(decodeURIComponent(rest.slice(0, end)))
    return payload?.version === 1 ? payload : null
  } catch {
    return null
  }
}

/** Validates and shortens the stored data; an unknown kind or empty text is rejected. */
function readGesture(record: object | null): PlusGesture | null {
  const payload: Record<string, unknown> = { ...record }
  const read = (name: string, length = 500) => String(payload[name] ?? '').slice(0, length)
  const kind = payload.kind as PlusKind
  if (kind === 'pay') {
    const outcome = payload.outcome === 'back' ? 'back' : 'taken'
    return { kind, amount: read('amount'), note: read('note'), outcome }
  }
  if (kind === 'hb') return { kind, type: read('type'), amount: read('amount'), note: read('note') }
  const title = read('title')
  const desc = read('desc')
  const emoji = read('emoji', 16)
  const isKnown = ['treat', 'loc', 'inv', 'vow'].includes(kind)
  return isKnown && (title || desc) ? { kind, title, desc, emoji } : null
}

// ---- older texts without embedded data: "[Treat: Milk tea · Extra pearls] Reply in your own …"

/** The reply instruction, in every language of the app. */
const instruction = /用你自己的[语語][气氣]|Reply in your own voice|自分の口調|네 말투|Ответь одной фразой/i
const prefixes: [PlusKind, string[]][] = [
  ['pay', ['转账 ', '轉帳 ', 'Transfer ', '送金 ', '송금 ', 'Перевод ']],
  ['hb', ['红包 ', '紅包 ', 'Red packet ', 'お年玉 ', '용돈봉투 ', 'Конверт ']],
  ['treat', ['请客：', '請客：', 'Treat: ', 'おごり：', '한턱: ', 'Угощение: ']],
  [
    'loc',
    [
      '我发了位置：',
      '我傳了位置：',
      'I shared a location: ',
      '位置情報を送った：',
      '위치를 보냈다: ',
      'Я отправил(а) локацию: ',
    ],
  ],
  ['inv', ['邀请：', '邀請：', 'Invitation: ', 'お誘い：', '초대: ', 'Приглашение: ']],
  ['vow', ['约定：', '約定：', 'Promise: ', '約束：', '약속: ', 'Обещание: ']],
]
const returned = /退回|sent the money back|お金を返|돈은 돌려|вернул/i

const withoutLabel = (text: string) => text.replace(/^[^:：]+[:：]\s*/, '').trim()

function parseLegacyHistoryPlusCard(text: string): object | null {
  if (!instruction.test(text)) return null
  // Unreadable data is removed from the summary.
  const plain = text.replace(/ · __PLUS_CARD_V1__:[^\]]*/, '').trim()
  const summary = /^\[(.*?)\](?=\s|$)/s.exec(plain)?.[1]
  if (summary === undefined) return null
  for (const [kind, starts] of prefixes) {
    const start = starts.find(prefix => summary.startsWith(prefix))
    if (!start) continue
    const [first, ...rest] = summary.slice(start.length).split(' · ')
    const hasOutcome =
      kind === 'pay' || kind === 'hb' || (kind !== 'treat' && kind !== 'loc' && rest.length > 1)
    const last = hasOutcome ? (rest.pop() ?? '') : ''
    const others = rest.join(' · ').trim()
    if (kind === 'pay') {
      const amount = first.replace(/^¥/, '').trim()
      return { kind, amount, note: withoutLabel(others), outcome: returned.test(last) ? 'back' : 'taken' }
    }
    if (kind === 'hb') {
      const [, type, amount] = /^(.+?)\s+¥(\S+)$/.exec(first) ?? []
      return { kind, type, amount, note: withoutLabel(others) }
    }
    return { kind, title: first.trim(), desc: others }
  }
  return null
}
