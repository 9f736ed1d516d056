import { t } from '@/texts'
import { readTime } from './time'

/** A small gesture towards the doll as the list shows it. */
export interface PlusCard {
  kind: PlusCardPayload['kind']
  tone?: 'gold' | 'back' | 'red'
  /** Shown in place of the kind's icon. */
  emoji?: string
  kicker?: string
  big: string
  note?: string
  foot?: string
}

/** What a gesture's text carries along, so that the history can show the card again. */
export interface PlusCardPayload {
  version: 1
  kind: 'pay' | 'hb' | 'treat' | 'loc' | 'inv' | 'vow'
  [field: string]: unknown
}

const marker = ' · __PLUS_CARD_V1__:'

/** The card behind a text of the user's history, or null for an ordinary message. */
export function parseHistoryPlusCard(text: string, createdAt: unknown): PlusCard | null {
  const payload = parseMarkedHistoryPlusCard(text) ?? parseLegacyHistoryPlusCard(text)
  return payload && buildHistoryPlusCard(payload, createdAt)
}

function parseMarkedHistoryPlusCard(text: string): PlusCardPayload | null {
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

/** The line that asked the doll to answer in character, in every language of the app. */
const instruction = /用你自己的[语語][气氣]|Reply in your own voice|自分の口調|네 말투|Ответь одной фразой/i
const prefixes: [PlusCardPayload['kind'], string[]][] = [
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

/** Texts that were sent before the record went along: "[Treat: Milk tea · Extra pearls] Reply in your own voice …" */
function parseLegacyHistoryPlusCard(text: string): PlusCardPayload | null {
  if (!instruction.test(text)) return null
  // A record that could not be read is no part of the summary.
  const plain = text.replace(/ · __PLUS_CARD_V1__:[^\]]*/, '').trim()
  const summary = /^\[(.*?)\](?=\s|$)/s.exec(plain)?.[1]
  if (summary === undefined) return null
  for (const [kind, starts] of prefixes) {
    const start = starts.find(prefix => summary.startsWith(prefix))
    if (!start) continue
    const [first, ...rest] = summary.slice(start.length).split(' · ')
    const outcome = kind === 'pay' || kind === 'hb' || (kind !== 'treat' && kind !== 'loc' && rest.length > 1)
    const last = outcome ? (rest.pop() ?? '') : ''
    const others = rest.join(' · ').trim()
    if (kind === 'pay') {
      const amount = first.replace(/^¥/, '').trim()
      return {
        version: 1,
        kind,
        amount,
        note: withoutLabel(others),
        outcome: returned.test(last) ? 'back' : 'taken',
      }
    }
    if (kind === 'hb') {
      const [, type = '', amount = ''] = /^(.+?)\s+¥(\S+)$/.exec(first) ?? []
      return { version: 1, kind, type, amount, note: withoutLabel(others) }
    }
    return { version: 1, kind, title: first.trim(), desc: others }
  }
  return null
}

function buildHistoryPlusCard(payload: PlusCardPayload, createdAt: unknown): PlusCard | null {
  const read = (name: string, length = 500) => String(payload[name] ?? '').slice(0, length)
  const date = new Date(readTime(createdAt) ?? Date.now())
  const time = `${date.getHours()}:${String(date.getMinutes()).padStart(2, '0')}`
  const { kind } = payload
  if (kind === 'pay') {
    const back = payload.outcome === 'back'
    return {
      kind,
      tone: back ? 'back' : 'gold',
      big: '¥' + read('amount'),
      note: read('note'),
      foot: t(back ? 'chat.plusPayFootBack' : 'chat.plusPayFootTaken', { time }),
    }
  }
  if (kind === 'hb') {
    const [type, amount] = [read('type'), read('amount')]
    return {
      kind,
      tone: 'red',
      big: read('note') || type,
      note: `${type} · ¥${amount}`,
      foot: t('chat.plusHbFootOpened', { amount }),
    }
  }
  const own: Partial<Record<typeof kind, Partial<PlusCard>>> = {
    treat: { foot: t('chat.plusTreatFoot') },
    loc: {},
    inv: { kicker: t('chat.plusInvKicker'), foot: t('chat.plusInvFootAccepted', { time }) },
    vow: { kicker: t('chat.plusVowKicker'), foot: t('chat.plusVowFoot') },
  }
  const [big, note] = [read('title'), read('desc')]
  if (!Object.hasOwn(own, kind) || (!big && !note)) return null
  return { kind, big, note, emoji: read('emoji', 16), ...own[kind] }
}
