import { computed, proxyRefs } from 'vue'
import { api } from '@/api'
import { isPlusMember } from '@/features/payment/membership'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { useLoader } from '@/utils/async/loader'

export type Member = ReturnType<typeof createMember>

/** The user's membership. When its request fails, every limit takes its default. */
export function createMember() {
  const loader = useLoader(async () => (await api.member.getInfo()).data)
  const info = computed(() => loader.data ?? {})
  const isPlus = computed(() => isPlusMember(info.value))

  /** Whether a model, voice or eye preset is out of this user's reach. */
  const isLocked = (option?: { isPlusOnly?: boolean }) => Boolean(option?.isPlusOnly) && !isPlus.value

  /** Tells the user when the option is locked. */
  function requireUnlocked(option?: { isPlusOnly?: boolean }): boolean {
    if (isLocked(option)) showToast(t('roleConfig.plusOnlyUnavailable'))
    return !isLocked(option)
  }

  return proxyRefs({ load: loader.load, info, isPlusMember: isPlus, isLocked, requireUnlocked })
}
