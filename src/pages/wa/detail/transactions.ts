/*
 * Turns a tile transaction into the texts of its row, using the current language and, for the day
 * label, the clock. Times are cut by position from strings such as "2030-01-01 09:05:00", without
 * parsing them as dates.
 */
import type { TileTransaction, TileTransactionType } from '@/api/modules/wa'
import { t } from '@/texts'
import { formatCount } from '@/utils/format/numbers'
import { formatDate } from '@/utils/format/time'

/**
 * Types without an entry, such as REFUND, get the title of an adjustment.
 */
const typeLabels: Partial<Record<TileTransactionType, string>> = {
  RECHARGE: 'wa.typeRecharge',
  CHAT: 'wa.typeChat',
  GIFT: 'wa.typeGift',
  TASK_REWARD: 'wa.typeTaskReward',
  SHARE_REWARD: 'wa.typeShareReward',
}

export const rowTitle = ({ title, type }: TileTransaction) => title || t(typeLabels[type] ?? 'wa.typeAdjust')

function channelName(channel: string) {
  if (channel === 'WX') return t('pay.wechat')
  if (channel === 'ALI') return t('pay.alipay')
  return channel === 'APPLE' ? 'App Store' : channel
}

/**
 * Parts that are missing or false are dropped before joining, so no stray separator remains.
 */
export const rowSub = ({ createTime, type, payChannel, remark }: TileTransaction) =>
  [createTime?.slice(11, 16), type === 'RECHARGE' && payChannel && channelName(payChannel), remark]
    .filter(Boolean)
    .join(' · ')

export const signedAmount = (amount: number) => (amount > 0 ? '+' : '−') + formatCount(Math.abs(amount))

const dayOf = (row?: TileTransaction) => row?.createTime?.slice(0, 10) ?? ''

/** The label above the first row of each day; empty for the other rows. */
export function dateLabel(row: TileTransaction, previous?: TileTransaction): string {
  // Only the neighbouring row is compared, so a day that comes back later is labelled again.
  const day = dayOf(row)
  if (!day || day === dayOf(previous)) return ''
  const [, m, d] = day.split('-').map(Number)
  const date = t('wa.dateMd', { m, d })
  if (day === formatDate(Date.now())) return `${t('wa.today')} · ${date}`
  return day === formatDate(Date.now() - 86_400_000) ? `${t('wa.yesterday')} · ${date}` : date
}
