import { proxyRefs, shallowRef } from 'vue'
import { perUserGuideKey } from '@/features/onboarding/home-guide'
import type { GuideStep } from '@/features/onboarding/HomeGuide.vue'
import { readStorage, writeStorage } from '@/platform/storage'
import { onPageHide } from '@/shell/pages'
import { userStore } from '@/store/user'
import { t } from '@/texts'
import { useTimer } from '@/utils/async/timer'

/** The tour of the tabs, shown once to each user. */
export function createGuide(tabs: () => string[]) {
  /** The element that contains the tab buttons. */
  const root = shallowRef<HTMLElement | null>(null)
  const steps = shallowRef<GuideStep[]>([])
  const timer = useTimer()
  const seenKey = () => perUserGuideKey('murmurGuideSeen', userStore.state.userInfo)
  onPageHide(timer.cancel)

  function open() {
    const buttons = root.value?.querySelectorAll('[role=tab]')
    const found = tabs().map((key, index) => ({
      key,
      title: t(`murmur.guideSteps.${key}.title`),
      desc: t(`murmur.guideSteps.${key}.desc`),
      rect: buttons?.[index]?.getBoundingClientRect(),
    }))
    if (found.every(({ rect }) => rect?.width && rect.height)) steps.value = found
  }

  return proxyRefs({
    root,
    steps,
    schedule() {
      if (seenKey() && !readStorage(seenKey()) && !steps.value.length) timer.start(120, open)
    },
    finish() {
      if (seenKey()) writeStorage(seenKey(), true)
      steps.value = []
    },
  })
}
