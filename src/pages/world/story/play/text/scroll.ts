import { useEventListener, useResizeObserver } from '@vueuse/core'
import { nextTick, proxyRefs, ref, shallowRef } from 'vue'

export type Scroll = ReturnType<typeof createScroll>

/**
 * Keeps the end of the text in view while the text grows or its area shrinks (keyboard, composer, fork), unless the
 * reader has scrolled away from it.
 */
export function createScroll() {
  const area = shallowRef<HTMLElement>()
  const content = shallowRef<HTMLElement>()
  const isAway = ref(false)
  let lastTop = 0

  const moveToEnd = (behavior?: ScrollBehavior) =>
    area.value?.scrollTo({ top: area.value.scrollHeight, behavior })

  function scrollToEnd(behavior?: ScrollBehavior) {
    isAway.value = false
    void nextTick(() => moveToEnd(behavior))
  }

  function onScroll() {
    const { scrollTop, scrollHeight, clientHeight } = area.value!
    if (scrollHeight - scrollTop - clientHeight <= 60) isAway.value = false
    else if (scrollTop < lastTop) isAway.value = true
    lastTop = scrollTop
  }

  useEventListener(area, 'scroll', onScroll, { passive: true })
  useResizeObserver([area, content], () => isAway.value || moveToEnd())

  return proxyRefs({ area, content, isAway, scrollToEnd })
}
