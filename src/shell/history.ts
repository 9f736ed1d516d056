import { restrictUrl } from './url'

/**
 * The browser's history has one entry for every open page, and one below them all that catches the back press on
 * the first page. Each entry stores the URLs of the whole stack, so that back, forward and a reload restore it.
 */
let depth = 0
let onArrival: (() => void) | undefined

function write(method: 'pushState' | 'replaceState', pages: string[]) {
  history[method]({ pages }, '', '#' + restrictUrl(pages.at(-1) ?? '/', ['link']))
  depth = pages.length
}

/** Undefined for an entry that the app did not write. */
function pagesOf(state: unknown): string[] | undefined {
  const { pages } = Object(state) as { pages?: unknown }
  return Array.isArray(pages) && pages.every(url => typeof url === 'string') ? pages : undefined
}

export function moveInHistory(steps: number): Promise<void> {
  depth += steps
  return new Promise(resolve => {
    const timer = setTimeout(() => onArrival?.(), 1000) // a browser may drop the step
    onArrival = () => {
      clearTimeout(timer)
      onArrival = undefined
      resolve()
    }
    // A web page shown inside the app adds entries of its own; only the Navigation API skips them.
    const { navigation } = globalThis as { navigation?: Navigation }
    const goal = navigation?.entries()[(navigation.currentEntry?.index ?? 0) + steps]
    if (goal) navigation!.traverseTo(goal.key)
    else history.go(steps)
  })
}

/** Makes the browser's history and URL match the open pages. */
export async function syncHistory(pages: string[]) {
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
  const restored = pagesOf(history.state)
  if (restored) depth = restored.length
  else write('replaceState', [])
  return restored ?? []
}
