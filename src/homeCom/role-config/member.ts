import { computed, proxyRefs } from 'vue'
import { api } from '@/api'
import { isPlusMember } from '@/features/payment/membership'
import { useLoader } from '@/utils/async/loader'

export type Member = ReturnType<typeof createMember>

/** The user's membership. When its request fails, every limit takes its default. */
export function createMember() {
  const loader = useLoader(async () => (await api.member.getInfo()).data)
  const info = computed(() => loader.data ?? {})
  const isPlus = computed(() => isPlusMember(info.value))

  return proxyRefs({
    load: loader.load,
    info,
    isPlusMember: isPlus,
    /** Whether a model, voice or eye preset is out of this user's reach. */
    isLocked: (option?: { isPlusOnly?: boolean }) => Boolean(option?.isPlusOnly) && !isPlus.value,
  })
}
