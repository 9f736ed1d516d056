import { inject, markRaw, shallowReactive, shallowRef, type Component, type InjectionKey } from 'vue'
import { host } from '@/platform/host'
import { followStack, leaveHistory, startHistory, travel, type Move } from './history'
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
  /** Absent until the page is first seen: after a reload or a link, pages lie below that never were. */
  component?: Component
  mounted: boolean
}

/** The open pages, the visible one last. Covered pages keep their state, sockets and timers. */
export const pageStack = shallowReactive<Page[]>([])
export const topPage = (): Page | undefined => pageStack.at(-1)
/** How the last change of the stack is shown. */
export const pageMotion = shallowRef<'push' | 'pop' | 'none'>('none')

type Loader = () => Promise<{ default: Component }>
let loaders: Record<string, Loader> = {}
let fallbackPage: Loader
let fromOutside: PagesSetup['fromOutside']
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

export function runHooks(hooks: Hook[]) {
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

function createPage(url: string): Page {
  const { route: named, query } = splitPageUrl(url)
  const route = named || entryRoute
  const record = Object.hasOwn(routeTable, route) ? routeTable[route] : undefined
  if (!record) throw new Error(`no page has the route ${route}`)
  const hooks: Hooks = { show: [], hide: [], unload: [], back: [], reachBottom: [], pullDownRefresh: [] }
  return shallowReactive({ id: ++lastId, route, options: query, record, hooks, mounted: false })
}

export async function loadComponent(page: Page) {
  page.component ??= markRaw((await (loaders[page.route] ?? fallbackPage)()).default)
}

/** Puts these pages in the place of all from this position on; the browser follows. */
async function changeStack(from: number, added: Page[], motion: typeof pageMotion.value) {
  await loadComponent(added.at(-1) ?? pageStack[from - 1])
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
  await followStack(pageStack.map(addressOf))
}

const addressOf = (page: Page) =>
  page.route === entryRoute && !Object.keys(page.options).length
    ? '/'
    : withoutInnerParameters(`/${page.route}${buildQueryString(page.options)}`)

let opening: { url: string; done: Promise<void> } | undefined

/** Opens a page on top. Rejects when no page has this route. A second call while the first still loads joins it. */
export function openPage(url: string): Promise<void> {
  if (opening?.url === url) return opening.done
  const done = inOrder(() => changeStack(pageStack.length, [createPage(url)], 'push')).finally(() => {
    if (opening?.done === done) opening = undefined
  })
  opening = { url, done }
  return done
}

/** Puts a page in the place of the top one. */
export const replacePage = (url: string): Promise<void> =>
  inOrder(() => changeStack(Math.max(0, pageStack.length - 1), [createPage(url)], 'none'))

/** Closes every page and opens this one. */
export const relaunchPage = (url: string): Promise<void> =>
  inOrder(() => changeStack(0, [createPage(url)], 'none'))

/** Closes the top pages; from the last one it leads to the entry page, and from there out of the app. */
export const goBack = (count = 1, motion: 'pop' | 'none' = 'pop'): Promise<void> =>
  inOrder(async () => {
    if (pageStack.length > 1) await changeStack(Math.max(1, pageStack.length - count), [], motion)
    else if (topPage()?.route !== entryRoute) await changeStack(0, [createPage(entryRoute)], 'none')
    else (host().quit ?? leaveHistory)()
  })

/** Asks the top page whether it uses a back press itself. */
export const usedByPage = (): boolean =>
  [...(topPage()?.hooks.back ?? [])].reverse().some(ask => ask() === true)

/** What a back button does: the page may use the press (to close a sheet, to ask about unsaved work). */
export async function pressBack(): Promise<void> {
  if (!usedByPage()) await goBack()
}

// ---- the user's steps in the browser's history ---------------------------------------------------------

const onBrowserMove = ({ pages, address, animated, isCurrent }: Move) =>
  void inOrder(async () => {
    if (!isCurrent()) return
    if (!pages) {
      if (!history.state) await travel(-1) // the browser's own entry gives way to the page's
      const url = fromOutside(address)
      if (url) void openPage(url)
    } else if (pages.length < pageStack.length && (!pages.length || usedByPage())) {
      await travel(pageStack.length - pages.length)
      if (!pages.length) void pressBack()
    } else {
      const same = pageStack.findIndex((page, index) => addressOf(page) !== pages[index])
      const kept = same < 0 ? pageStack.length : same
      const added = pages.slice(kept).map(createPage)
      const motion =
        animated || (added.length && kept < pageStack.length) ? 'none' : added.length ? 'push' : 'pop'
      await changeStack(kept, added, motion)
    }
  }).catch(error => console.warn('[pages] this step in the history leads nowhere', error))

export interface PagesSetup {
  loaders: Record<string, Loader>
  /** Shown for a route whose page does not exist yet. */
  fallback: Loader
  /** Gives the page that an address typed or linked from outside may open. */
  fromOutside: (address: string) => string | undefined
}

/** Opens the pages of before a reload, else the entry page with what the address names on top of it. */
export async function startPages(setup: PagesSetup) {
  loaders = setup.loaders
  fallbackPage = setup.fallback
  fromOutside = setup.fromOutside
  const linked = location.hash.slice(1)
  const before = startHistory(onBrowserMove)
  let pages: Page[]
  try {
    pages = before.map(createPage)
  } catch {
    pages = [] // an older version of the app had such a page
  }
  if (!pages.length) {
    const url = linked && linked !== '/' && fromOutside(linked)
    const page = createPage(url || entryRoute)
    pages = page.route === entryRoute ? [page] : [createPage(entryRoute), page]
  }
  await inOrder(() => changeStack(0, pages, 'none'))
}
