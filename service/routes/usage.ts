import { dayFromNow } from '../dates'
import { identityOf, identityStatus } from '../account/identity'
import type { Service } from '../service'
import { sampleMinorId, userSlice, type UserScope } from '../state'

export const minorDailyLimitMinutes = 120

const daysOf = userSlice(({ id }) => {
  const days = new Map<string, { chat: number; voice: number }>()
  if (id === sampleMinorId) days.set(dayFromNow(0), { chat: 98 * 60, voice: 18 * 60 })
  return days
})

/** The seconds that the user has spent today, by scene. */
export function usageToday(scope: UserScope) {
  const days = daysOf(scope)
  const today = dayFromNow(0)
  if (!days.has(today)) days.set(today, { chat: 0, voice: 0 })
  return days.get(today)!
}

export function usage(service: Service) {
  service.on('POST /user/usage/session', call => {
    usageToday(call)[call.body.scene] += call.body.duration
  })

  service.on('GET /user/usage/quota', call => {
    const { person, guardian } = identityOf(call)
    const minor = !!(person ? identityStatus(call).guardianRequired : call.user.declaredMinor)
    const isLimited = minor && !guardian
    const { chat, voice } = usageToday(call)
    return {
      remindIntervalMinutes: 120,
      breakThresholdMinutes: 5,
      minor,
      guardianVerified: !!guardian,
      dailyLimitMinutes: isLimited ? minorDailyLimitMinutes : null,
      usedSeconds: chat + voice,
      chatSeconds: chat,
      voiceSeconds: voice,
      blocked: isLimited && chat + voice >= minorDailyLimitMinutes * 60,
      resetAt: new Date(`${dayFromNow(1)}T00:00`).toISOString(),
    }
  })
}
