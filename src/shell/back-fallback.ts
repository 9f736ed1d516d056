import { onBackPress, pageStack, relaunchPage } from './pages'
import type { Route } from './routes'

/** When the calling page is the only one, back leads to this page instead of the home page. */
export function useBackFallback(route: Route) {
  onBackPress(() => {
    if (pageStack.length > 1) return false
    void relaunchPage(route)
    return true
  })
}
