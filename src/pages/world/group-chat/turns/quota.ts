import { clamp } from '@vueuse/core'
import { computed, proxyRefs, ref } from 'vue'
import { api } from '@/api'
import { failureText } from '@/api/http'
import type { MemberUsage } from '@/api/modules/member'
import { useLoader } from '@/utils/async/loader'
import { readNumber } from '@/utils/format/values'

function percentLeft(usage: MemberUsage): number {
  const [used, limit] = [usage.dailyChatCharUsed, usage.dailyChatCharLimit].map(readNumber)
  return limit > 0 ? clamp(Math.ceil(((limit - used) * 100) / limit), 0, 100) : 100
}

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

  /** The service tells that a quota is used up only by the words of its message. */
  function noteFailure(error: unknown) {
    const message = failureText(error, '')
    if (!/上限|用量|额度|quota|limit/i.test(message)) return
    if (/发图|图片|image/i.test(message)) isImageQuotaEmpty.value = true
    else remaining.value = 0
  }

  return proxyRefs({
    remaining,
    isLow: computed(() => remaining.value <= 20),
    isEmpty: computed(() => !remaining.value),
    isImageQuotaEmpty,
    fetchQuota: usage.load,
    noteFailure,
  })
}
