import type { Route } from '@/shell/routes'

/** Where most taps lead, the likeliest first. */
const mainPages: Route[] = [
  'pages/world/chat/index',
  'pages/world/user/index',
  'pages/world/index/index',
  'pages/world/murmur/index',
  'pages/avatar/index',
  'pages/world/detail/index',
  'homeCom/role-config/index',
  'pages/world/wacal/index/index',
  'pages/world/vault/overview/index',
  'pages/sound/vud/index',
  'pages/world/story/library/index',
]

const whenIdle = () =>
  new Promise(resolve =>
    typeof requestIdleCallback === 'function' ? requestIdleCallback(resolve) : setTimeout(resolve, 200),
  )

const mayUseNetwork = () =>
  navigator.onLine && !(navigator as { connection?: { saveData?: boolean } }).connection?.saveData

export let isPreloading = false

/** Loads the code and texts of the main pages while the app is idle, one at a time. The first failure ends it. */
export async function preloadPages(loaders: Record<string, () => Promise<unknown>>) {
  for (const route of mainPages) {
    await whenIdle()
    if (!mayUseNetwork()) return
    isPreloading = true
    try {
      await loaders[route]()
    } catch {
      return // the page reports it when it is opened
    } finally {
      isPreloading = false
    }
  }
}
