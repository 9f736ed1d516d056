/*
 * Loads the signed-in user's designs and turns them into cards with ready-made texts and one
 * production step. Two loaders feed `all`: the drafts, and the base models, which only add a model
 * name. The chips and the shown cards both derive from `all`, so a chip's count matches the cards
 * it reveals. `refresh` always asks for the drafts, while `loadIfNeeded` asks only until they have
 * been loaded for a user.
 */
import { computed, proxyRefs, ref } from 'vue'
import { api } from '@/api'
import type { AvatarDraftRecord, BaseModelRecord } from '@/api/modules/avatar'
import { joinTexts } from '@/features/catalogue/records'
import { formatYuan } from '@/features/payment/price'
import { userStore } from '@/store/user'
import { t } from '@/texts'
import { useLoader } from '@/utils/async/loader'
import { formatRelativeTime } from '@/utils/format/relative-time'
import { readNumber } from '@/utils/format/values'
import { dollStatusSteps, resolveDollStatus, type DollStep } from './status'

export const stepKeys: Record<DollStep, { status: string; step: string }> = {
  draft: { status: 'avatarSelect.statusDraft', step: 'avatarSelect.stepDraft' },
  ordered: { status: 'avatarSelect.statusOrdered', step: 'avatarSelect.stepOrdered' },
  accepted: { status: 'avatarSelect.statusAccepted', step: 'avatarSelect.stepAccepted' },
  producing: { status: 'avatarSelect.statusProducing', step: 'avatarSelect.stepProducing' },
  shipped: { status: 'avatarSelect.statusShipped', step: 'avatarSelect.stepShipped' },
  received: { status: 'avatarSelect.statusReceived', step: 'avatarSelect.stepReceived' },
}

function decorateDoll(draft: AvatarDraftRecord, baseModels: BaseModelRecord[]) {
  // Compared as text, so that an id of 7 also matches a `groupId` of "7". Without a match the
  // model's name is left out of `modelText`.
  const model = baseModels.find(({ id }) => String(id) === String(draft.groupId))
  // A price of zero or less gives an empty text instead of an amount.
  const price = readNumber(draft.totalPrice)
  // The spread comes first, so the `name` and `cover` below replace the raw ones.
  return {
    ...draft,
    name: draft.name || t('avatarSelect.unnamedDoll'),
    cover: draft.previewImageUrl || draft.cover,
    statusKey: resolveDollStatus(draft),
    modelText: joinTexts([
      model && t('avatarSelect.modelPrefix', { name: model.name }),
      draft.orderId ? `#${draft.orderId}` : '',
    ]),
    priceText: price > 0 ? `¥ ${formatYuan(price)}` : '',
    timeText: formatRelativeTime(draft.updateDate || draft.createDate),
  }
}
export type Doll = ReturnType<typeof decorateDoll>

/** The user's designs and orders. A visitor has none. */
export function createDolls() {
  const baseModels = useLoader(async () => (await api.createVud.getComponentsHomeList()).data)
  let hasLoadedDolls = false
  const drafts = useLoader(async () => {
    // Cleared before the login test and set only after an answer. A visitor's empty list or a
    // failed request therefore does not count as loaded, and `loadIfNeeded` tries again, for
    // example after a login.
    hasLoadedDolls = false
    if (!userStore.isLoggedIn()) return []
    const { data } = await api.createVud.getDrafts()
    hasLoadedDolls = true
    return data
  })
  const filter = ref<DollStep | 'all'>('all')

  // The login is tested here as well as in the loader, because `drafts.data` may still hold rows
  // fetched before a logout.
  const all = computed(() =>
    (userStore.isLoggedIn() ? (drafts.data ?? []) : []).map(draft =>
      decorateDoll(draft, baseModels.data ?? []),
    ),
  )
  const at = (key: DollStep | 'all') =>
    all.value.filter(({ statusKey }) => key === 'all' || statusKey === key)
  // Steps without designs get no chip. Two drafts and one shipped doll give all 3, draft 2 and
  // shipped 1; no designs at all give no chips.
  const chips = computed(() =>
    (['all', ...dollStatusSteps] as const)
      .map(key => ({
        key,
        label: t(key === 'all' ? 'avatarSelect.filterAll' : stepKeys[key].status),
        count: at(key).length,
      }))
      .filter(({ count }) => count),
  )

  function refresh() {
    // Base models are fetched only while there are none, and nobody waits for them: the cards
    // appear first and gain their model name when the answer arrives.
    if (userStore.isLoggedIn() && !baseModels.data?.length && !baseModels.loading) void baseModels.load()
    return drafts.load()
  }

  return proxyRefs({
    drafts,
    filter,
    chips,
    shown: computed(() => at(filter.value)),
    refresh,
    loadIfNeeded() {
      if (!hasLoadedDolls && !drafts.loading) void refresh()
    },
  })
}
export type Dolls = ReturnType<typeof createDolls>
