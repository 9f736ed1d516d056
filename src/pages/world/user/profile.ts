import { computed, proxyRefs, ref } from 'vue'
import { api } from '@/api'
import { failureText } from '@/api/errors'
import { resolveDisplayNickname } from '@/features/account/nickname'
import { promptPushConsent } from '@/features/push/consent'
import { userStore } from '@/store/user'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { refreshUserInfo } from '@/utils/app/session'
import { useLoader } from '@/utils/async/loader'
import { useTimer } from '@/utils/async/timer'
import { isOn } from '@/utils/format/values'

export type Profile = ReturnType<typeof createProfile>

/** A user's public profile, and the signed-in user's relation to them. Without an id, the signed-in user's own. */
export function createProfile(otherId?: string) {
  const userId = () => otherId ?? String(userStore.state.userInfo.id ?? '')
  const loader = useLoader(async () => {
    if (!userId()) await refreshUserInfo() // the request after the login may have failed
    return (await api.varIvazu.userInfo(userId())).data ?? {}
  })
  const record = computed(() => loader.data ?? {})
  /** The relation whose request is running. */
  const changing = ref<'isFollow' | 'isBlocked'>()
  const timer = useTimer()

  /** True when the service has started the relation. */
  async function toggle(
    relation: 'isFollow' | 'isBlocked',
    request: typeof api.varIvazu.userFollow | typeof api.varIvazu.userBlock,
  ) {
    if (changing.value) return false
    const starts = !isOn(record.value[relation])
    changing.value = relation
    try {
      await request({ targetUserId: userId(), flag: starts ? '1' : '0' })
      await loader.load()
      // The change has happened even if the new counters did not arrive.
      if (loader.failed) loader.data = { ...record.value, [relation]: starts }
      return starts
    } catch (error) {
      showFailure(error, t('common.fail'))
      return false
    } finally {
      changing.value = undefined
    }
  }

  return proxyRefs({
    record,
    changing,
    id: computed(() => String(record.value.userId || record.value.id || userId())),
    name: computed(() => resolveDisplayNickname(record.value, t('subscription.unnamedMother'))),
    isLoaded: computed(() => !!loader.data),
    /** Empty unless there is no profile to show. */
    failure: computed(() =>
      loader.failed && !loader.data ? failureText(loader.error, t('subscription.loadFailed')) : '',
    ),
    isDeleted: computed(() => isOn(record.value.isDeleted)),
    isFollowed: computed(() => isOn(record.value.isFollow)),
    isBlocked: computed(() => isOn(record.value.isBlocked)),
    load: () => loader.load(),
    retry: loader.retry,
    async handleFollow() {
      if (await toggle('isFollow', api.varIvazu.userFollow)) timer.start(400, () => void promptPushConsent())
    },
    handleBlock: () => toggle('isBlocked', api.varIvazu.userBlock),
  })
}
