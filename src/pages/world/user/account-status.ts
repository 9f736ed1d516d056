import { computed, proxyRefs } from 'vue'
import { api } from '@/api'
import type { IdentityAuthStatus } from '@/api/modules/identity'
import { fetchIdentityStatus } from '@/features/identity/status'
import { fetchTileBalance } from '@/features/payment/tile-balance'
import { getPushState } from '@/features/push/consent'
import { isAndroidPlatform } from '@/platform/host'
import { t } from '@/texts'
import { refreshUnread } from '@/utils/app/unread'
import { useLoader } from '@/utils/async/loader'
import { formatDate } from '@/utils/format/time'
import { isOn } from '@/utils/format/values'

export const isMinor = ({ minor, under14, verified, ageTier }: IdentityAuthStatus): boolean =>
  minor === true || under14 === true || (!!verified && !!ageTier && ageTier !== 'ADULT')

export function identityLabel({ verified, status }: IdentityAuthStatus): string {
  if (verified) return t('settings.identityVerified')
  if (status === 0) return t('settings.identityPending')
  return t(status === 2 ? 'settings.identityRejected' : 'settings.identityUnverified')
}

export type AccountStatus = ReturnType<typeof createAccountStatus>

/** What only the own page shows. A request that fails leaves the last value and says nothing. */
export function createAccountStatus() {
  const member = useLoader(async () => (await api.member.getInfo()).data)
  const tiles = useLoader(fetchTileBalance)
  const identity = useLoader(fetchIdentityStatus)
  const push = useLoader(getPushState)

  function refreshPushSettingsState() {
    if (isAndroidPlatform()) void push.load()
  }

  return proxyRefs({
    isMember: computed(() => isOn(member.data?.member)),
    memberExpireDate: computed(() => formatDate(member.data?.expireTime)),
    /** Undefined until it is known, like `identity`. */
    waBalance: computed(() => tiles.data?.balance),
    identity: computed(() => identity.data),
    pushSettingsLabel: computed(() => {
      if (!push.data) return ''
      const { preference, system, enabled } = push.data
      if (preference === 'enabled' && system === 'denied') return t('settings.pushSystemDisabled')
      return t(enabled ? 'settings.pushEnabled' : 'settings.pushDisabled')
    }),
    refreshPushSettingsState,
    refresh() {
      for (const loader of [member, tiles, identity]) void loader.load()
      refreshPushSettingsState()
      refreshUnread()
    },
  })
}
