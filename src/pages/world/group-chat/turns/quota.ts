import { computed, proxyRefs, ref } from 'vue'
import { api } from '@/api'
import { failureText } from '@/api/errors'
import { exhaustedQuotaOf, percentLeft, useDailyRenewal } from '@/features/conversation/quota'
import { useLoader } from '@/utils/async/loader'

export type Quota = ReturnType<typeof createQuota>

/** The daily quotas for chatting and for pictures. */
export function createQuota() {
  /** % */
  const remaining = ref(100)
  const isImageQuotaEmpty = ref(false)
  const usage = useLoader(() => api.member.getUsage(), {
    onData({ data }) {
      if (data) remaining.value = percentLeft(data)
    },
  })
  void usage.load()
  useDailyRenewal(
    () => !remaining.value || isImageQuotaEmpty.value,
    () => {
      isImageQuotaEmpty.value = false // the service tells only by refusing a picture
      void usage.load()
    },
  )

  function noteFailure(error: unknown) {
    const quota = exhaustedQuotaOf(failureText(error, ''))
    if (quota === 'pictures') isImageQuotaEmpty.value = true
    if (quota === 'chat') remaining.value = 0
  }

  return proxyRefs({
    remaining,
    isLow: computed(() => remaining.value <= 20),
    isEmpty: computed(() => !remaining.value),
    isImageQuotaEmpty,
    isUsedUpFor: (type: string) => !remaining.value || (type === 'image' && isImageQuotaEmpty.value),
    fetchQuota: usage.load,
    noteFailure,
  })
}
