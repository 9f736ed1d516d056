import { inject, markRaw, shallowReactive, shallowRef, type Component, type InjectionKey } from 'vue'
import { host } from '@/platform/host'
import { entryRoute, routeTable, type RouteRecord } from './routes'
import { buildQueryString, splitPageUrl, withoutInnerParameters, type Query } from './url'

type Hook = () => void
interface Hooks {
  show: Hook[]
  hide: Hook[]
  unload: Hook[]
  /** Asked last first; true = the page used the press itself. */
  back: (() => boolean | void)[]
  reachBottom: Hook[]
  pullDownRefresh: (() => unknown)[]
}

export interface Page {
  readonly id: number
  readonly route: string
  readonly options: Query
  readonly record: RouteRecord
  readonly hooks: Hooks
  /** Absent while the page lies below a link's page and was never seen. */
  component?: Component
  mounted: boolean
  /** The browser's history entry that stands for this page. */
  historyIndex: number
}

/** The open pages, the visible one last. Covered pages keep their state, sockets and timers. */
export const pageStack = shallowReactive<Page[]>([])
export const topPage = (): Page | undefined => pageStack.at(-1)
/** How the last change of the stack is shown. */
export const pageMotion = shallowRef<'push' | 'pop' | 'none'>('none')

type Loader = () => Promise<{ default: Component }>
let loaders: Record<string, Loader> = {}
let fallbackPage: Loader
let onAddressTyped: (url: string) => void = () => {}
let lastId = 0

// ---- the page's own hooks ---------------------------------------------------------------------------

export const pageKey: InjectionKey<Page> = Symbol('page')

/** The page that the calling component belongs to. */
export function usePage(): Page {
  const page = inject(pageKey)
  if (!page) throw new Error('usePage() outside of a page')
  return page
}

const hook =
  <K extends keyof Hooks>(name: K) =>
  (run: Hooks[K][number]): void => {
    ;(usePage().hooks[name] as unknown[]).push(run)
  }

/** Runs when the page comes to the front: after loading, on return, and with the app itself. */
export const onPageShow = hook('show')
export const onPageHide = hook('hide')
/** Runs once, when the page leaves the stack. */
export const onPageUnload = hook('unload')
export const onBackPress = hook('back')
export const onReachBottom = hook('reachBottom')
/** The refresh mark stays until the returned promise ends. */
export const onPullDownRefresh = hook('pullDownRefresh')

function runHooks(hooks: Hook[]) {
  for (const run of [...hooks]) {
    try {
      run()
    } catch (error) {
      console.error('[pages] a page hook failed', error)
    }
  }
}

let shown: Page | undefined
let foreground = true

function updateShown() {
  const top = topPage()
  const next = foreground && top?.mounted ? top : undefined
  if (next === shown) return
  const before = shown
  shown = next
  if (before) runHooks(before.hooks.hide)
  if (next) runHooks(next.hooks.show)
}

export function pageMounted(page: Page) {
  page.mounted = true
  updateShown()
}

/** The app itself came to the front or left it. */
export function setForeground(value: boolean) {
  foreground = value
  updateShown()
}

// ---- changes of the stack ---------------------------------------------------------------------------

// One change after the other: each waits for its page's code and for the browser's history.
let running: Promise<unknown> = Promise.resolve()
function inOrder<T>(step: () => Promise<T>): Promise<T> {
  const result = running.then(step)
  running = result.catch(() => {})
  return result
}

function createPage(url: string, historyIndex: number): Page {
  const { route, query } = splitPageUrl(url)
  const record = Object.hasOwn(routeTable, route) ? routeTable[route] : undefined
  if (!record) throw new Error(`no page has the route ${route}`)
  const hooks: Hooks = { show: [], hide: [], unload: [], back: [], reachBottom: [], pullDownRefresh: [] }
  return shallowReactive({ id: ++lastId, route, options: query, record, hooks, mounted: false, historyIndex })
}

async function loadComponent(page: Page) {
  page.component ??= markRaw((await (loaders[page.route] ?? fallbackPage)()).default)
}

function changeStack(from: number, added: Page[], motion: 'push' | 'pop' | 'none') {
  pageMotion.value = motion
  const removed = pageStack.splice(from, pageStack.length - from, ...added)
  for (const page of removed.reverse()) {
    if (page === shown) {
      shown = undefined
      runHooks(page.hooks.hide)
    }
    runHooks(page.hooks.unload)
  }
  updateShown()
}

let opening: { url: string; done: Promise<void> } | undefined

/** Opens a page on top. Rejects when no page has this route. A second call while the first still loads joins it. */
export function openPage(url: string): Promise<void> {
  if (opening?.url === url) return opening.done
  const done = inOrder(async () => {
    const page = createPage(url, (topPage()?.historyIndex ?? -1) + 1)
    await loadComponent(page)
    changeStack(pageStack.length, [page], 'push')
    await followAddress()
  }).finally(() => {
    if (opening?.done === done) opening = undefined
  })
  opening = { url, done }
  return done
}

/** Puts a page in the place of the top one. */
export const replacePage = (url: string): Promise<void> =>
  inOrder(async () => {
    const page = createPage(url, topPage()?.historyIndex ?? 0)
    await loadComponent(page)
    changeStack(Math.max(0, pageStack.length - 1), [page], 'none')
    await followAddress()
  })

/** Closes every page and opens this one. */
export const relaunchPage = (url: string): Promise<void> =>
  inOrder(async () => {
    const page = createPage(url, pageStack[0]?.historyIndex ?? 0)
    await loadComponent(page)
    changeStack(0, [page], 'none')
    await followAddress()
  })

/** Closes the top pages; from the last one it leads to the entry page, and from there out of the app. */
export const goBack = (count = 1, motion: 'pop' | 'none' = 'pop'): Promise<void> =>
  inOrder(async () => {
    if (pageStack.length > 1) {
      const keep = Math.max(1, pageStack.length - count)
      await loadComponent(pageStack[keep - 1])
      changeStack(keep, [], motion)
    } else if (topPage()?.route === entryRoute) {
      const { quit } = host()
      if (quit) quit()
      else history.back()
      return
    } else {
      const entry = createPage(entryRoute, topPage()?.historyIndex ?? 0)
      await loadComponent(entry)
      changeStack(0, [entry], motion)
    }
    await followAddress()
  })

function usedByPage(): boolean {
  return [...(topPage()?.hooks.back ?? [])].reverse().some(ask => ask() === true)
}

/** What a back button does: the page may use the press (to close a sheet, to ask about unsaved work). */
export async function pressBack(): Promise<void> {
  if (!usedByPage()) await goBack()
}

// ---- the browser's history and address follow the top page ---------------------------------------------

const addressOf = (page: Page) =>
  page.route === entryRoute && !Object.keys(page.options).length
    ? '#/'
    : '#' + withoutInnerParameters(`/${page.route}${buildQueryString(page.options)}`)

let historyIndex = 0
let arrived: (() => void) | undefined

function travel(steps: number): Promise<void> {
  return new Promise(resolve => {
    const timer = setTimeout(() => arrived?.(), 1000) // a browser that drops the step must not hold the app
    arrived = () => {
      clearTimeout(timer)
      arrived = undefined
      resolve()
    }
    history.go(steps)
  })
}

async function followAddress() {
  const top = topPage()!
  const address = addressOf(top)
  if (top.historyIndex > historyIndex) history.pushState({ index: top.historyIndex }, '', address)
  else {
    if (top.historyIndex < historyIndex) await travel(top.historyIndex - historyIndex)
    if (location.hash !== address) history.replaceState({ index: top.historyIndex }, '', address)
  }
  historyIndex = top.historyIndex
}

function onPopState(event: PopStateEvent) {
  if (arrived) return arrived()
  const index: number | undefined = event.state?.index
  const address = location.hash.slice(1)
  if (index === undefined) {
    // Typed by hand: take the browser's own entry back, then treat the address as any link from outside.
    void inOrder(() => travel(-1)).then(() => onAddressTyped(address))
    return
  }
  void inOrder(async () => {
    historyIndex = index
    if (index < (topPage()?.historyIndex ?? 0) && usedByPage()) return followAddress()
    const kept = pageStack.filter(page => page.historyIndex <= index)
    const page = kept.at(-1)
    if (page?.historyIndex === index && addressOf(page) === location.hash) {
      await loadComponent(page)
      changeStack(kept.length, [], 'pop')
    } else {
      // The stack was rebuilt since (a reload, a forward step): the address says which page stood there.
      const again = createPage(address === '/' ? entryRoute : address, index)
      await loadComponent(again)
      const below = kept.filter(other => other.historyIndex < index)
      changeStack(below.length, [again], 'none')
    }
    await followAddress()
  }).catch(error => console.warn('[pages] no page for this address', error))
}

export interface PagesSetup {
  loaders: Record<string, Loader>
  /** Shown for a route whose page does not exist yet. */
  fallback: Loader
  /** Opens an address that somebody typed or that another app handed over. */
  openAddress: (url: string) => void
}

/** Opens the first page: the entry page, or what the address names on top of it. */
export async function startPages(setup: PagesSetup) {
  loaders = setup.loaders
  fallbackPage = setup.fallback
  onAddressTyped = setup.openAddress
  addEventListener('popstate', onPopState)
  document.addEventListener('visibilitychange', () => setForeground(!document.hidden))

  const reloaded: number | undefined = history.state?.index
  historyIndex = reloaded ?? 0
  const address = withoutInnerParameters(location.hash.slice(1))
  const { route } = splitPageUrl(address)
  const named = Object.hasOwn(routeTable, route) && route !== entryRoute ? address : undefined

  if (reloaded === undefined) history.replaceState({ index: 0 }, '', '#/')
  const entry = createPage(
    named || route !== entryRoute ? entryRoute : address,
    named && reloaded ? reloaded - 1 : historyIndex,
  )
  const first = named ? createPage(named, entry.historyIndex + 1) : entry
  await loadComponent(first)
  pageStack.push(...(first === entry ? [entry] : [entry, first]))
  await followAddress()
}
