import { proxyRefs, ref } from 'vue'
import { api } from '@/api'
import type { PushCategory, PushSetting } from '@/api/modules/push'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { useLoader } from '@/utils/async/loader'
import { createOptimistic } from '@/utils/async/optimistic'

type PushFlag = keyof PushSetting

const categoryNames: Record<PushCategory, string> = {
  follow: 'Follow',
  reaction: 'Reaction',
  comment: 'Comment',
  murmur: 'Murmur',
  vault: 'Vault',
  wacal: 'Wacal',
  notice: 'Notice',
}

export const pushCategories = Object.entries(categoryNames).map(([category, name]) => ({
  key: `${category}Enabled` as PushFlag,
  labelKey: `settings.pushCat${name}`,
  descKey: `settings.pushCat${name}Desc`,
}))

/** The account's switches. They are all on when they cannot be read, and can still be changed. */
export function usePushSwitches() {
  const setting = ref<Partial<PushSetting>>({})
  const loader = useLoader(() => api.push.getSetting(), {
    onData: ({ data }) => (setting.value = { ...data }),
    onError: error => showFailure(error, t('settings.pushLoadFailed')),
  })
  void loader.load()

  const isEnabled = (key: PushFlag) => setting.value[key] !== false
  const change = createOptimistic<boolean>()
  const changeCounts: Partial<Record<PushFlag, number>> = {}

  async function toggle(key: PushFlag, to: boolean) {
    const count = (changeCounts[key] = (changeCounts[key] ?? 0) + 1)
    try {
      await change(key, {
        from: isEnabled(key),
        to,
        show: value => (setting.value[key] = value),
        save: async () => void (await api.push.updateSetting({ [key]: to })),
      })
    } catch (error) {
      if (count === changeCounts[key]) showFailure(error, t('settings.pushSaveFailed'))
    }
  }

  return proxyRefs({ loader, isEnabled, toggle })
}
