import { computed, proxyRefs, ref, shallowRef } from 'vue'
import type { GuideStep } from '@/features/onboarding/HomeGuide.vue'
import { parseTime } from '@/utils/format/time'
import { readStorage, removeStorage, writeStorage } from '@/platform/storage'
import { topPage, usePage } from '@/shell/pages'
import { userStore, type UserInfo } from '@/store/user'
import { t } from '@/texts'
import { homeGuideAutoPendingKey, homeGuideSeenKey, isHomeGuideSeen } from '@/features/onboarding/home-guide'
import { useTimer } from '@/utils/async/timer'
import type { Deck } from './deck/deck'

/** The tour's steps in order; the controls carry these keys as `data-guide`. */
const tourSteps: [key: string, shape?: 'circle'][] = [
  ['sculpt'],
  ['bind'],
  ['story'],
  ['memory'],
  ['relation'],
  ['group'],
  ['chat'],
  ['call'],
  ['dollVoice', 'circle'],
  ['vault', 'circle'],
  ['wacal'],
  ['addDoll'],
]

/** When the user signed up; 0 when unknown. */
export function registrationTime(user: UserInfo): number {
  const time = user.createDate ?? user.createTime ?? user.registerDate ?? user.createdAt
  return parseTime(time) ?? 0
}

const dayMs = 86_400_000

/** The tour of the page's controls. */
export function createGuide(deck: Deck, isBlocked: () => boolean) {
  const page = usePage()
  /** The element that contains the controls. */
  const root = shallowRef<HTMLElement | null>(null)
  const steps = shallowRef<GuideStep[]>([])
  const retry = useTimer()
  let scheduled = false

  /** False while the controls are not laid out. */
  function open(): boolean {
    const found = tourSteps.flatMap(([key, shape]): GuideStep[] => {
      const rect = root.value?.querySelector(`[data-guide=${key}]`)?.getBoundingClientRect()
      if (!rect?.width || !rect.height) return []
      return [
        {
          key,
          shape,
          rect,
          title: t(`home.guideSteps.${key}.title`),
          desc: t(`home.guideSteps.${key}.desc`),
        },
      ]
    })
    const welcome = { key: 'welcome', title: t('home.guideWelcomeTitle'), desc: t('home.guideWelcomeDesc') }
    if (found.length) steps.value = [welcome, ...found]
    return found.length > 0
  }

  function play(attempt: number) {
    // A very low window has no room for the explanations; the tour then waits for another visit.
    const ready = topPage() === page && !isBlocked() && innerHeight > 480
    if (steps.value.length || (ready && open()) || attempt === 20) scheduled = false
    else retry.start(300, () => play(attempt + 1))
  }

  const registeredAt = ref(0)
  return proxyRefs({
    root,
    steps,
    open,
    /** Plays the tour once after the user's first doll was created. */
    schedule() {
      const { userInfo } = userStore.state
      const wanted = !isHomeGuideSeen(userInfo) && readStorage(homeGuideAutoPendingKey(userInfo))
      if (!wanted || scheduled || !deck.dolls.length) return
      scheduled = true
      retry.start(0, () => play(0))
    },
    finish() {
      const { userInfo } = userStore.state
      const seen = homeGuideSeenKey(userInfo)
      if (seen) writeStorage(seen, true)
      removeStorage(homeGuideAutoPendingKey(userInfo))
      retry.cancel()
      scheduled = false
      steps.value = []
    },
    /** The tour can be replayed for a day after the sign-up or, if that time is unknown, the first visit. */
    canReplay: computed(() => deck.dolls.length > 0 && Date.now() - registeredAt.value < dayMs),
    refresh() {
      if (!userStore.isLoggedIn()) return void (registeredAt.value = 0)
      const key = `homeGuideAnchorAt:${userStore.storageId()}`
      const firstVisit = Number(readStorage(key)) || Date.now()
      writeStorage(key, firstVisit)
      registeredAt.value = registrationTime(userStore.state.userInfo) || firstVisit
    },
  })
}
