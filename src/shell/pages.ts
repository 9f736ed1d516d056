import {
  inject,
  markRaw,
  onScopeDispose,
  shallowReactive,
  shallowRef,
  type Component,
  type InjectionKey,
} from 'vue'
import { host } from '@/platform/host'
import { describeError } from '@/platform/log'
import type { ConfirmOptions } from './dialogs'
import { absorbDoubleTap } from './double-tap'
import { leaveHistory, moveInHistory, startHistory, syncHistory, type HistoryMove } from './history'
import {
  entryRoute,
  routeTable,
  type PageQuery,
  type PageTarget,
  type ParameterAccess,
  type QueryValue,
  type Route,
  type RouteRecord,
} from './routes'
import { buildQueryString, pageUrl, parsePageUrl, restrictUrl, type Query } from './url'

type Hook = () => void
type BackHandler = () => boolean | void
interface Hooks {
  show: Hook[]
  stale: Hook[]
  refresh: Hook[]
  painted: Hook[]
  hide: Hook[]
  unload: Hook[]
  /** Called last to first, until one returns true: it has handled the press. */
  back: BackHandler[]
  scroll: ((scrollTop: number) => void)[]
  pullDownRefresh: (() => unknown)[]
}

/** Something on a page that may be lost when it closes. */
export interface PageWork {
  isUnsaved: () => boolean
  /** The user has agreed to lose it. */
  discard?: Hook
  /** Texts of its own for the question whether the page may close. */
  question?: () => ConfirmOptions
}

export interface Page {
  readonly id: number
  readonly route: Route
  readonly options: Query
  /** Its URLs from before `useSetPageQuery` changed them, which other entries of the history may still hold. */
  readonly formerUrls: string[]
  readonly record: RouteRecord
  readonly hooks: Hooks
  readonly works: PageWork[]
  /** What it has sent and has no answer to, see `useSentRecord`. */
  readonly sent: { value?: unknown }[]
  /** Absent until the page is first shown: after a reload or a link, the pages below the top one are not loaded. */
  component?: Component
  scroller?: HTMLElement
  mounted: boolean
  /** Its first frame is on screen. */
  painted: boolean
  /** When the page was last on screen, to the minute. */
  seenAt?: number
}

/** The open pages, the visible one last. Covered pages keep their state, sockets and timers. */
export const pageStack = shallowReactive<Page[]>([])
export const topPage = (): Page | undefined => pageStack.at(-1)

/** Whether the top page has this route and at least these parameters. */
export function isTopPage(route: Route, query: Record<string, QueryValue> = {}): boolean {
  const top = topPage()
  return (
    top?.route === route && Object.entries(query).every(([key, value]) => top.options[key] === String(value))
  )
}

type Motion = 'push' | 'pop' | 'none'
/** How the last change of the stack is animated. */
export const pageMotion = shallowRef<Motion>('none')

type Loader = () => Promise<{ default: Component }>
let setup: PagesSetup
let lastId = 0

// ---- the page's own hooks ---------------------------------------------------------------------------

export const pageKey: InjectionKey<Page> = Symbol('page')

/** The page that the calling component belongs to. */
export function usePage(): Page {
  const page = inject(pageKey)
  if (!page) throw new Error('usePage() outside of a page')
  return page
}

/** Whether another page or a modal layer lies over this element. */
export const isCovered = (element: Element) => !!element.closest('[inert], .page-view[aria-hidden]')

/** The decoded query of the calling page, typed by its row of the route table. */
export function usePageQuery<R extends Route>(route: R): PageQuery<R> {
  const page = usePage()
  if (page.route !== route) throw new Error(`usePageQuery('${route}') in ${page.route}`)
  return page.options as PageQuery<R>
}

/** Adds a callback to a list until the returned function is called. */
export function addHook<T>(list: T[], callback: T): () => void {
  list.push(callback)
  return () => void (list.includes(callback) && list.splice(list.indexOf(callback), 1))
}

const hook =
  <K extends keyof Hooks>(name: K) =>
  (callback: Hooks[K][number]): void => {
    const remove = addHook<unknown>(usePage().hooks[name], callback)
    if (name !== 'unload') onScopeDispose(remove)
  }

/** Runs when the page becomes visible: after loading, on return, and when the app returns to the foreground. */
export const onPageShow = hook('show')
export const onPageHide = hook('hide')
/** Runs when the page becomes visible after half an hour or on another day, and at midnight: it may be out of date. */
export const onPageStale = hook('stale')
/** For loading: runs once whenever the page becomes visible, after the hooks above, and also at midnight. */
export const onPageRefresh = hook('refresh')
/** Runs once, when the page leaves the stack. */
export const onPageUnload = hook('unload')
export const onBackPress = hook('back')
/** Not for pages with `ownScroll`. */
export const onPageScroll = hook('scroll')
/** The spinner stays until the returned promise settles. */
export const onPullDownRefresh = hook('pullDownRefresh')

export function runHooks<Args extends unknown[]>(hooks: ((...args: Args) => void)[], ...args: Args) {
  for (const run of [...hooks]) {
    try {
      run(...args)
    } catch (error) {
      console.error('[pages] a page hook failed', describeError(error))
    }
  }
}

const staleMs = 30 * 60_000
const isStale = ({ seenAt = Date.now() }: Page) =>
  Date.now() - seenAt > staleMs || new Date(seenAt).getDate() !== new Date().getDate()

const shown = shallowRef<Page>()
let foreground = true

/** Returns whether the calling page is on screen: on top, and the app in the foreground. Reactive. */
export function useOnScreen(): () => boolean {
  const page = inject(pageKey, undefined)
  return () => page === shown.value
}

function updateShown() {
  const top = topPage()
  const next = foreground && top?.mounted ? top : undefined
  const before = shown.value
  if (next === before) return
  shown.value = next
  if (before) runHooks(before.hooks.hide)
  if (next) runHooks(next.hooks.show)
  renewShown(true)
}

/** Runs when a page is shown and once a minute, because a timeout until midnight would miss a change of the clock. */
function renewShown(isNew = false) {
  const page = shown.value
  if (!page) return
  const wasStale = isStale(page)
  page.seenAt = Date.now()
  if (wasStale) runHooks(page.hooks.stale)
  if (isNew || wasStale) runHooks(page.hooks.refresh)
}

export function pageMounted(page: Page, scroller?: HTMLElement) {
  page.scroller = scroller
  page.mounted = true
  updateShown()
}

export function pagePainted(page: Page) {
  if (!pageStack.includes(page)) return
  page.painted = true
  runHooks(page.hooks.painted.splice(0))
}

/** Returns a function that runs a step now, or after the calling page's first frame if that is still to come. */
export function useAfterPaint() {
  const page = usePage()
  return (step: Hook): void => void (page.painted ? step() : page.hooks.painted.push(step))
}

export function setForeground(value: boolean) {
  foreground = value
  updateShown()
}

/** Scrolls a page to an offset in px. Not for pages with `ownScroll`. */
export function pageScrollTo(page: Page, top: number, behavior: ScrollBehavior = 'smooth') {
  page.scroller?.scrollTo({ top, behavior })
}

// ---- changes of the stack ---------------------------------------------------------------------------

/** A page's code is being loaded. */
export const pageLoading = shallowRef(false)
let cancelLoad: (() => void) | undefined
let queue: Promise<unknown> = Promise.resolve()

/** Runs changes one after the other. A new one cancels a change that is still waiting for its page's code. */
function enqueue<T>(step: () => Promise<T>): Promise<T> {
  if (pageStack.length) cancelLoad?.()
  const result = queue.then(step)
  queue = result.catch(() => {})
  return result
}

const anyAccess: ParameterAccess[] = ['link', 'app', 'once']

function createPage(url: string): Page {
  const [route, options] = parsePageUrl(url, anyAccess) ?? [entryRoute, {}]
  const hooks: Hooks = {
    show: [],
    stale: [],
    refresh: [],
    painted: [],
    hide: [],
    unload: [],
    back: [],
    scroll: [],
    pullDownRefresh: [],
  }
  const record = routeTable[route]
  const state = { works: [], sent: [], formerUrls: [], mounted: false, painted: false }
  return shallowReactive({ id: ++lastId, route, options, record, hooks, ...state })
}

const urlOf = (page: Page) => `/${page.route}${buildQueryString(page.options)}`
/** What a reload, or a sign-in that leads back here, keeps of a page. */
export const storedUrlOf = (page: Page) => restrictUrl(urlOf(page), ['link', 'app'])
/** Makes the browser's history match these pages. */
const updateHistory = (pages: Page[] = pageStack) => syncHistory(pages.map(storedUrlOf))

/** Even of a loaded module, `import()` takes a task, and so the browser paints another frame first. */
const components = new Map<Route, Component>()

export async function loadRoute(route: Route): Promise<Component> {
  if (!components.has(route)) components.set(route, markRaw((await setup.loaders[route]()).default))
  return components.get(route)!
}

export async function loadComponent(page: Page) {
  page.component ??= await loadRoute(page.route)
}

/** Loads the code of the top one of these pages; false when that failed or was cancelled. */
async function loadTop(pages: Page[]): Promise<boolean> {
  pageLoading.value = !components.has(pages.at(-1)!.route)
  try {
    const cancelled = new Promise<boolean>(resolve => (cancelLoad = () => resolve(false)))
    return await Promise.race([loadComponent(pages.at(-1)!).then(() => true), cancelled])
  } catch (error) {
    console.warn('[pages] code failed to load', describeError(error))
    const top = topPage()
    setup.onLoadFailure(error, () => enqueue(async () => top === topPage() && updateHistory(pages)))
    return false
  } finally {
    pageLoading.value = false
    cancelLoad = undefined
  }
}

/** Replaces the pages from this index on and updates the browser's history. False when nothing changed. */
async function changeStack(from: number, added: Page[], motion: Motion): Promise<boolean> {
  const loaded = await loadTop([...pageStack.slice(0, from), ...added])
  if (!loaded) return false
  absorbDoubleTap()
  pageMotion.value = motion
  const removed = pageStack.splice(from, pageStack.length - from, ...added)
  for (const page of removed.reverse()) {
    if (page === shown.value) {
      shown.value = undefined
      runHooks(page.hooks.hide)
    }
    runHooks(page.hooks.unload)
  }
  updateShown()
  await updateHistory()
  return true
}

/** False when the user wants to keep unsaved work. */
export const confirmClosingAll = async () => (await setup.askToDiscard(pageStack)) ?? true

/** Runs a change that closes these pages, after the user has agreed if they hold unsaved work. */
function closing(pages: Page[], change: () => Promise<boolean>): Promise<boolean> {
  const question = setup.askToDiscard(pages)
  return question ? question.then(agreed => agreed && enqueue(change)) : enqueue(change)
}

// The functions below never reject. They resolve to false when the page's code did not load (the user has been told),
// when a newer navigation came while it was loading, or when the user wants to keep unsaved work.

/** Where a page that edits the same record is open, or -1. */
function indexOfSameRecord({ route, record, options }: Page): number {
  const id = record.edits && options[record.edits]
  return id ? pageStack.findIndex(page => page.route === route && page.options[record.edits!] === id) : -1
}

function push(url: string): Promise<boolean> {
  const page = createPage(url)
  const sameRecord = indexOfSameRecord(page)
  return closing(sameRecord < 0 ? [] : pageStack.slice(sameRecord + 1), async () => {
    const top = topPage()
    if (top && urlOf(top) === urlOf(page)) return true
    const index = indexOfSameRecord(page)
    if (index < 0) return changeStack(pageStack.length, [page], 'push')
    // Parameters that act, such as a message to send, need a new page.
    const acts = Object.keys(page.options).some(name => page.record.query?.[name] === 'once')
    return acts ? changeStack(index, [page], 'none') : changeStack(index + 1, [], 'pop')
  })
}

const relaunch = (url: string) => closing(pageStack, () => changeStack(0, [createPage(url)], 'none'))

/**
 * Opens a page on top, unless the top page already has this route and query. If a page that edits the same record is
 * open, the app returns to that one: a second page would overwrite what the first one saves.
 */
export const openPage = (...target: PageTarget) => push(pageUrl(...target))

/**
 * Returns an `openPage` for the time after a request or a timer. It does nothing when the calling page is no longer on
 * top: the user has gone on.
 */
export function useOpenPage() {
  const page = inject(pageKey, undefined)
  return async (...target: PageTarget): Promise<boolean> => page === topPage() && openPage(...target)
}

/** Replaces the top page. */
export const replacePage = (...target: PageTarget) =>
  closing(pageStack.slice(-1), () =>
    changeStack(Math.max(0, pageStack.length - 1), [createPage(pageUrl(...target))], 'none'),
  )

/** Closes every page and opens this one. */
export const relaunchPage = (...target: PageTarget) => relaunch(pageUrl(...target))

/** Like `relaunchPage`, without a question: for a change of the user. */
export const restartAt = (...target: PageTarget) =>
  enqueue(() => changeStack(0, [createPage(pageUrl(...target))], 'none'))

/** Returns to the page below this one. Of the pages there, `fate` tells which stay, load anew or close. */
export const returnBelow = (page: Page, fate: (page: Page) => 'keep' | 'renew' | 'close') =>
  enqueue(async () => {
    const below = pageStack.slice(0, pageStack.indexOf(page))
    const left = below
      .filter(other => fate(other) !== 'close')
      .map(other => (fate(other) === 'keep' ? other : createPage(storedUrlOf(other))))
    if (!left.length) return false
    pageStack.splice(0, below.length, ...left)
    for (const closed of below.reverse()) if (!left.includes(closed)) runHooks(closed.hooks.unload)
    return changeStack(left.length, [], 'pop')
  })

/** What the covered pages show counts as out of date when they are seen again: somebody has signed in. */
export function outdateCoveredPages() {
  for (const page of pageStack.slice(0, -1)) page.seenAt = 0
}

/** Closes the pages below the top one. */
export const closeCoveredPages = () =>
  enqueue(async () => {
    for (const page of pageStack.splice(0, pageStack.length - 1).reverse()) runHooks(page.hooks.unload)
    await updateHistory()
  })

/**
 * Opens a page URL that is only known at run time; false for an unknown route. Only the route's `link` parameters
 * are kept, unless the URL is `trusted` because the app or the service's operator wrote it.
 */
export async function openPageUrl(url: string, options: { trusted?: boolean; relaunch?: boolean } = {}) {
  if (!parsePageUrl(url)) return false
  const allowed = restrictUrl(url, options.trusted ? anyAccess : ['link'])
  return options.relaunch ? relaunch(allowed) : push(allowed)
}

async function pop(count: number, motion: Motion): Promise<boolean> {
  if (pageStack.length > 1) return changeStack(Math.max(1, pageStack.length - count), [], motion)
  if (topPage()?.route !== entryRoute) return changeStack(0, [createPage('/')], 'none')
  const phone = host()
  if (phone.quit) phone.quit()
  else leaveHistory()
  return true
}

/**
 * Closes the top pages; from the last one it leads to the entry page, and from there out of the app. For a tap only:
 * after a timer or a request another page may be on top, see `useClosePage`.
 */
export function goBack(count = 1, motion: Motion = 'pop'): Promise<boolean> {
  const top = topPage()
  return closing(pageStack.slice(-count), async () => top === topPage() && pop(count, motion))
}

/**
 * Returns a function that closes the calling page, never another one: now, or `after` so many ms. If the page is
 * covered by then, it closes when it is on top again. `by` replaces the step back with another navigation.
 * A later call replaces a waiting one.
 */
export function useClosePage() {
  const page = usePage()
  let timer: ReturnType<typeof setTimeout> | undefined
  let due: (() => unknown) | undefined

  function closeIfOnTop() {
    if (!due || page !== topPage()) return
    const close = due
    due = undefined
    close()
  }
  page.hooks.show.push(closeIfOnTop)
  page.hooks.unload.push(() => clearTimeout(timer))

  return ({ after = 0, by = goBack }: { after?: number; by?: () => unknown } = {}): void => {
    const close = () => {
      due = by
      closeIfOnTop()
    }
    clearTimeout(timer)
    due = undefined
    if (after) timer = setTimeout(close, after)
    else close()
  }
}
export type ClosePage = ReturnType<typeof useClosePage>

/**
 * Returns a function that changes parameters of the calling page without opening it anew, so that a reload finds,
 * say, the id that a first save has got.
 */
export function useSetPageQuery<R extends Route>(route: R) {
  const page = usePage()
  const options = usePageQuery(route) as Query
  return (changes: Partial<PageQuery<R>>): void => {
    page.formerUrls.push(storedUrlOf(page))
    Object.assign(options, changes)
    // Not `enqueue`, which would cancel a page that is being opened.
    queue = queue.then(() => updateHistory()).catch(() => {})
  }
}

/** The back handlers of layers that lie above all pages. */
export const appBackHandlers: BackHandler[] = []

/** Offers a back press to the app's layers and then to the top page; true when one of them handled it. */
export const handleBackPress = (): boolean =>
  [...(topPage()?.hooks.back ?? []), ...appBackHandlers].reverse().some(handle => handle() === true)

/** What a back button does: the page may handle the press, to close a sheet. */
export async function pressBack(): Promise<void> {
  if (!handleBackPress()) await goBack()
}

// ---- the browser's back, forward and address bar -------------------------------------------------------

/** Whether the browser's step back to this many pages is undone: it was handled, or the user is asked first. */
function mustStay(length: number): boolean {
  if (handleBackPress()) return true
  const question = setup.askToDiscard(pageStack.slice(length))
  void question?.then(agreed => agreed && enqueue(() => pop(pageStack.length - length, 'pop')))
  return !!question
}

/** Opens and closes pages so that the stack matches an entry of the history. */
function restoreStack(urls: string[], animated: boolean): Promise<boolean> {
  const differing = pageStack.findIndex(
    (page, index) => ![storedUrlOf(page), ...page.formerUrls].includes(urls[index]),
  )
  const kept = differing < 0 ? pageStack.length : differing
  const added = urls.slice(kept).map(createPage)
  const isSwap = added.length > 0 && kept < pageStack.length
  if (animated || isSwap) return changeStack(kept, added, 'none')
  return changeStack(kept, added, added.length ? 'push' : 'pop')
}

const onHistoryMove = ({ pages, url, animated, isCurrent }: HistoryMove) =>
  void enqueue(async () => {
    if (!isCurrent()) return
    if (!pages) {
      await moveInHistory(-1) // drops the entry that the browser made; the page gets its own
      const allowed = setup.resolveLink(url)
      if (allowed) void push(allowed)
    } else if (pages.length < pageStack.length && (!pages.length || mustStay(pages.length))) {
      await moveInHistory(pageStack.length - pages.length)
      if (!pages.length) void pressBack()
    } else {
      const isRestored = await restoreStack(pages, animated)
      if (!isRestored && isCurrent()) await updateHistory()
    }
  })

export interface PagesSetup {
  /** One for every route. */
  loaders: Record<string, Loader>
  /** Returns the page URL that a typed or linked URL may open. */
  resolveLink: (url: string) => string | undefined
  /** A page's code did not load. After `prepareReload`, a reload starts on that page. */
  onLoadFailure: (error: unknown, prepareReload: () => Promise<unknown>) => void
  /** Asks whether these pages may close; undefined if they hold no unsaved work. */
  askToDiscard: (pages: Page[]) => Promise<boolean> | undefined
}

/** Restores the pages after a reload; else opens the entry page, with the page that the URL names on top of it. */
export function startPages(pagesSetup: PagesSetup): Promise<boolean> {
  setup = pagesSetup
  setInterval(renewShown, 60_000)
  const linked = location.hash.slice(1)
  let pages = startHistory(onHistoryMove).map(createPage)
  if (!pages.length) {
    const page = createPage((linked && linked !== '/' && setup.resolveLink(linked)) || '/')
    pages = page.route === entryRoute ? [page] : [createPage('/'), page]
  }
  // Emptied, because the minifier moves the history's listener into this scope, which would keep these pages for good.
  return enqueue(() => changeStack(0, pages.splice(0), 'none'))
}
