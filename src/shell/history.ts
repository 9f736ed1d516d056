import { parsePageUrl, restrictUrl } from './url'

/**
 * The browser's history has one entry for every open page, and one below them all that catches the back press on
 * the first page. Each entry stores the URLs of the whole stack, so that back, forward and a reload restore it.
 */
let depth = 0
let onArrival: (() => void) | undefined

/** Where it exists, the Navigation API lists only the app's own entries. */
const { navigation } = globalThis as { navigation?: Navigation }

interface Entry {
  pages: string[]
  /** Without the Navigation API: for each page, `history.length` right after its entry was added. */
  positions?: number[]
}

function currentPositions(): number[] {
  const { positions } = Object(history.state) as Partial<Entry>
  return Array.isArray(positions) ? positions : []
}

function write(method: 'pushState' | 'replaceState', pages: string[]) {
  const positions = [...currentPositions()]
  history[method]({ pages, positions }, '', '#' + restrictUrl(pages.at(-1) ?? '/', ['link']))
  depth = pages.length
  if (method === 'replaceState' || navigation) return
  positions[depth - 1] = history.length
  history.replaceState({ pages, positions }, '')
}

/**
 * Links followed inside a frame add entries between the app's own, and `history.go` counts them. Returns the steps
 * back to the last entry of the page at this depth, those entries included.
 */
function stepsBackTo(targetDepth: number): number {
  const steps = targetDepth - depth
  const positions = currentPositions()
  const firstClosed = positions[targetDepth]
  if (steps >= 0 || !firstClosed) return steps
  // The position is known only at the end of the history; a new entry drops the forward ones.
  if (history.length !== positions[depth - 1]) history.pushState(history.state, '')
  return Math.min(steps, firstClosed - 1 - history.length)
}

/** Undefined for an entry that the app did not write, or an older version of it with other routes. */
function pagesOf(state: unknown): string[] | undefined {
  const { pages } = Object(state) as { pages?: unknown }
  const isPageUrl = (url: unknown) => typeof url === 'string' && parsePageUrl(url)
  return Array.isArray(pages) && pages.every(isPageUrl) ? pages : undefined
}

export function moveInHistory(steps: number): Promise<void> {
  return new Promise(resolve => {
    const timer = setTimeout(() => onArrival?.(), 1000) // a browser may drop the step
    onArrival = () => {
      clearTimeout(timer)
      onArrival = undefined
      resolve()
    }
    const goal = navigation?.entries()[(navigation.currentEntry?.index ?? 0) + steps]
    if (goal) navigation!.traverseTo(goal.key)
    else history.go(stepsBackTo(depth + steps))
    depth += steps
  })
}

/** Makes the browser's history and URL match the open pages. */
export async function syncHistory(pages: string[]) {
  if (!depth) write('replaceState', []) // not earlier: a retry after a failed start needs the link's URL
  if (depth < pages.length) while (depth < pages.length) write('pushState', pages.slice(0, depth + 1))
  else {
    if (depth > pages.length) await moveInHistory(pages.length - depth)
    write('replaceState', pages)
  }
}

/** Goes back to where the user was before the app. */
export const leaveHistory = () => history.go(-1 - depth)

export interface HistoryMove {
  /** The stack that the entry stores; absent for a URL typed by hand. */
  pages?: string[]
  url: string
  /** The browser has already shown its own transition. */
  animated: boolean
  /** False once the history has moved again. */
  isCurrent: () => boolean
}

/** Reports the user's steps in the history; returns the stack that was open before a reload. */
export function startHistory(onMove: (move: HistoryMove) => void): string[] {
  addEventListener('popstate', event => {
    if (onArrival) return onArrival()
    const pages = pagesOf(event.state)
    depth = pages ? pages.length : depth + 1
    const here = depth
    const url = location.hash.slice(1)
    onMove({ pages, url, animated: event.hasUAVisualTransition, isCurrent: () => depth === here })
  })
  const restored = pagesOf(history.state) ?? []
  depth = restored.length
  return restored
}
