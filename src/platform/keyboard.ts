import { ref } from 'vue'

/** The window's height without what the on-screen keyboard covers. */
export const visibleHeight = ref(globalThis.innerHeight)

/**
 * Keeps `--keyboard` on the document: the height that the on-screen keyboard covers. 0 where the window itself
 * shrinks for the keyboard. The app as a whole gives way by it (App.vue), so no page has to.
 */
export function followKeyboard() {
  const view = globalThis.visualViewport
  if (!view) return
  const measure = () => {
    const covered = view.scale > 1.01 ? 0 : Math.max(0, Math.round(innerHeight - view.height))
    document.documentElement.style.setProperty('--keyboard', `${covered}px`)
    visibleHeight.value = innerHeight - covered
    if (!covered) return
    // The page makes room by itself: it need not be pushed up as well.
    scrollTo(0, 0)
    document.activeElement?.scrollIntoView({ block: 'nearest' })
  }
  view.addEventListener('resize', measure)
}
