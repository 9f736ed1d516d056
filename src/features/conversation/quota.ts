import { ref, watch } from 'vue'
import type { MemberUsage } from '@/api/modules/member'
import { useTimer } from '@/utils/async/timer'

/** The remaining quota in whole percent; 100 without a limit. */
export function percentLeft({ dailyChatCharLimit, dailyChatCharUsed }: MemberUsage): number {
  const limit = Number(dailyChatCharLimit)
  if (!(limit > 0)) return 100
  const used = Math.max(0, Number(dailyChatCharUsed) || 0)
  return Math.max(0, Math.ceil(((limit - used) * 100) / limit))
}

/** Which daily quota an error message says is used up. The service has no code for either. */
export function exhaustedQuotaOf(message = ''): 'chat' | 'pictures' | undefined {
  if (!/上限|用量|额度|quota|limit/i.test(message)) return undefined
  return /发图|图片|image/i.test(message) ? 'pictures' : 'chat'
}

const hour = 3_600_000

/**
 * Calls `renew` after midnight until a quota is no longer used up. That takes a while when the phone's clock runs ahead
 * of the service's, and a quota that is found used up in the first hour may be yesterday's as well. Returns the time,
 * which advances every half minute meanwhile.
 */
export function useDailyRenewal(isUsedUp: () => boolean, renew: () => void) {
  const now = ref(new Date())
  const timer = useTimer()
  let usedDay: number

  function tick() {
    now.value = new Date()
    const today = now.value.getDate()
    if (usedDay !== today || new Date(Date.now() - hour).getDate() !== today) renew()
    if (isUsedUp()) timer.start(30_000, tick)
  }
  watch(isUsedUp, usedUp => {
    now.value = new Date()
    usedDay = now.value.getDate()
    if (usedUp) timer.start(30_000, tick)
  })
  return now
}
