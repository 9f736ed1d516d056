import { shallowReactive } from 'vue'
import { api } from '@/api'
import { readForChange, requireLogin } from '@/api/login'
import type { GoodsItemRecord, PlanRecord } from '@/api/modules/catalogue'
import { entryKey } from '@/features/catalogue/records'
import { queueWrite, readAfterWrites } from '@/features/vault/data/write-queue'
import { emptyWatchForm, watchPayload } from '@/features/vault/model/watch'
import { absorbDoubleTap } from '@/shell/double-tap'
import { withLoading } from '@/shell/loading'
import { openPage } from '@/shell/pages'
import { showToast } from '@/shell/toast'
import { userStore } from '@/store/user'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { exclusiveByKey } from '@/utils/async/exclusive'
import { repeatIfLost, sendOnce } from '@/utils/async/write'
import { cutText } from '@/utils/format/text'

const openWatchList = () => void openPage('pages/world/vault/watch/index')

const cut = (text: string | undefined, length: number) => cutText((text ?? '').trim(), length)

const watchEntryOf = ({ id, name, planner, releaseMonth }: PlanRecord) => ({
  ...watchPayload({
    ...emptyWatchForm(),
    name: cut(name, 128),
    kind: '其他',
    channel: cut(planner?.name, 64),
    channelLink: cut(planner?.taobaoUrl, 512) || cut(planner?.xhsUrl, 512),
    expectTime: cut(releaseMonth, 64),
  }),
  planId: id,
})

const isOnWatchList = async (plan: PlanRecord) => !!(await api.vault.watchByPlan(plan.id)).data?.id

/** Plans are watched in the vault's list. A `detailed` watch blocks the page and tells an existing entry from a new one. */
export function usePlanWatch({ detailed = false } = {}) {
  const watched = shallowReactive(new Set<string>())
  const isWatched = (plan: PlanRecord) => watched.has(entryKey(plan))

  const create = sendOnce({
    send: async (plan: PlanRecord) => !!(await api.vault.createWatch(watchEntryOf(plan))),
    find: async plan => (await isOnWatchList(plan)) || undefined,
  })

  const add = exclusiveByKey(entryKey, async (plan: PlanRecord) => {
    const saving = queueWrite(async () => {
      const exists = await readForChange(() => isOnWatchList(plan))
      if (!exists) await create(plan)
      return exists
    })
    try {
      const existed = await (detailed ? withLoading(t('vault.toast.saving'), saving) : saving)
      watched.add(entryKey(plan))
      absorbDoubleTap() // its second tap would open the watch list
      if (detailed && existed) showToast(t('avatarSelect.watchExists'))
      else showToast(t('avatarSelect.watchAdded'), { icon: 'success' })
    } catch (error) {
      showFailure(error, t('avatarSelect.watchAddFailed'))
    }
  })

  return {
    isWatched,
    async refresh(plan: PlanRecord) {
      const isListed =
        userStore.isLoggedIn() && (await readAfterWrites(() => isOnWatchList(plan)).catch(() => false))
      watched[isListed ? 'add' : 'delete'](entryKey(plan))
    },
    async toggle(plan: PlanRecord) {
      if (!(await requireLogin({ content: t('avatarSelect.watchLoginTip') }))) return
      if (isWatched(plan)) openWatchList()
      else await add(plan)
    },
  }
}
export type PlanWatch = ReturnType<typeof usePlanWatch>

/** Returns the action of the goods' watch button. It changes `watching` at once, and back on a failure. */
export function useGoodsWatch() {
  const add = exclusiveByKey(entryKey, async (item: GoodsItemRecord) => {
    item.watching = true
    absorbDoubleTap()
    try {
      const save = () => api.createVud.toggleItemFavorite(item.id, { type: 'WATCH', on: true })
      await queueWrite(() => repeatIfLost(save))
    } catch (error) {
      item.watching = false
      showFailure(error, t('common.fail'))
    }
  })

  return async (item: GoodsItemRecord) => {
    if (!(await requireLogin({ content: t('avatarSelect.itemFavoriteLoginTip') }))) return
    if (item.watching) openWatchList()
    else await add(item)
  }
}
