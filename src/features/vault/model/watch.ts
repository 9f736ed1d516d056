import type { Id } from '@/api/call'
import type { WatchPayload, WatchRecord } from '@/api/modules/vault'
import { t } from '@/texts'
import { isOn } from '@/utils/format/values'
import { toDashDate } from './dates'
import { vocabulary } from './options'

export const watchKinds = vocabulary(key => t(`vault.watch.kind.${key}`), {
  蹲娃衣: 'clothes',
  蹲妆: 'makeup',
  蹲毛: 'hair',
  其他: 'other',
})
export const watchStates = vocabulary(key => t(`vault.watch.state.${key}`), {
  蹲蹲: 'watching',
  抢到了: 'got',
  没抢到: 'missed',
})
export const watchPriorities = vocabulary(key => t(`vault.watch.priority.${key}`), {
  很想要: 'high',
  一般: 'normal',
  路人: 'low',
})

/** "抢到" is what older versions stored for a catch. */
const normalizeWatchState = (state?: string | null) => (state === '抢到' ? '抢到了' : state || '蹲蹲')
export const isWatchGot = (state: string) => normalizeWatchState(state) === '抢到了'
const isWatchFinished = (state: string) => isWatchGot(state) || state === '没抢到'

export type WatchForm = Omit<WatchPayload, 'done' | 'planId'>

export interface WatchItem extends WatchForm {
  id: Id
  done: boolean
  /** Imported into the vault as the item `itemId`. */
  instock: boolean
  itemId: Id | null
}

export const emptyWatchForm = (): WatchForm => ({
  name: '',
  kind: '蹲娃衣',
  state: '蹲蹲',
  priority: '一般',
  image: '',
  channel: '',
  channelLink: '',
  expectTime: '',
  expectDate: '',
})

export const normalizeWatchItem = (record: WatchRecord): WatchItem => ({
  id: record.id,
  name: record.name ?? '',
  kind: record.kind ?? '',
  state: normalizeWatchState(record.state),
  priority: watchPriorities.values.find(value => value === record.priority) ?? '一般',
  image:
    record.image || record.imagePath || record.coverImage || record.screenshot || record.images?.[0] || '',
  channel: record.channel ?? '',
  channelLink: record.channelLink ?? '',
  expectTime: record.expectTime ?? '',
  expectDate: toDashDate(record.expectDate),
  done: isWatchFinished(record.state ?? ''),
  instock: isOn(record.instock),
  itemId: record.itemId ?? null,
})

export function watchPayload(form: WatchForm): WatchPayload {
  const { name, kind, state, priority, image, channel, channelLink, expectTime, expectDate } = form
  const done = isWatchFinished(state)
  return { name, kind, state, priority, image, channel, channelLink, expectTime, expectDate, done }
}
