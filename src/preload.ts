import { watch } from 'vue'
import { loadRoute, topPage } from '@/shell/pages'
import { ignoreLoadFailure } from '@/shell/quiet-load'
import { isRoute, type Route } from '@/shell/routes'
import { idleDollUrl } from '@/utils/media/images'

/** The pages that each page may open, found by the build (scripts/build/page-links.ts). */
let links: Partial<Record<Route, string[]>> | undefined
const loaded = new Set<string>()
/** The first failure ends all preloading. The page reports it when it is opened. */
let state: 'idle' | 'running' | 'failed' = 'idle'

const whenIdle = () =>
  new Promise(resolve =>
    typeof requestIdleCallback === 'function' ? requestIdleCallback(resolve) : setTimeout(resolve, 200),
  )

const mayUseNetwork = () =>
  navigator.onLine && !(navigator as { connection?: { saveData?: boolean } }).connection?.saveData

async function preloadLinkedPages() {
  while (mayUseNetwork()) {
    links ??= await (await fetch(`${import.meta.env.BASE_URL}page-links.json`)).json()
    await whenIdle()
    // The list may be from another deploy.
    const route = links?.[topPage()!.route]?.filter(isRoute).find(route => !loaded.has(route))
    if (!route) return
    await loadRoute(route)
    loaded.add(route)
  }
}

async function preload() {
  if (state !== 'idle') return
  state = 'running'
  try {
    await preloadLinkedPages()
    state = 'idle'
  } catch (error) {
    ignoreLoadFailure(error)
    state = 'failed'
  }
}

/** What empty and failed pages show. The browser keeps a picture as long as something refers to it, also offline. */
const pictures: HTMLImageElement[] = []

function keepPictures() {
  if (!pictures.length && mayUseNetwork())
    for (const src of ['/static/empty/niche.svg', idleDollUrl()])
      pictures.push(Object.assign(new Image(), { src }))
}

/** While the app is idle, loads the code and texts of the pages that the top page may open, one at a time. */
export function startPreloading() {
  watch(
    topPage,
    (_page, _before, onCleanup) => {
      // After the slide and the page's own requests.
      const timer = setTimeout(() => void preload().then(keepPictures), 600)
      onCleanup(() => clearTimeout(timer))
    },
    { immediate: true },
  )
}
