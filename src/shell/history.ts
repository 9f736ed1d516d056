/**
 * The browser's history has one entry for every open page, and one below them all that catches the back press on
 * the first page. Each entry remembers the addresses of the whole stack, so that back, forward and a reload find
 * it again.
 */
let depth = 0
let arrived: (() => void) | undefined

function write(method: 'pushState' | 'replaceState', pages: string[]) {
  history[method]({ pages }, '', '#' + (pages.at(-1) ?? '/'))
  depth = pages.length
}

export function travel(steps: number): Promise<void> {
  depth += steps
  return new Promise(resolve => {
    const timer = setTimeout(() => arrived?.(), 1000) // a browser that drops the step must not hold the app
    arrived = () => {
      clearTimeout(timer)
      arrived = undefined
      resolve()
    }
    // A web page shown inside the app adds entries of its own; only the newer way counts past them.
    const { navigation } = globalThis as { navigation?: Navigation }
    const goal = navigation?.entries()[(navigation.currentEntry?.index ?? 0) + steps]
    if (goal) navigation!.traverseTo(goal.key)
    else history.go(steps)
  })
}

/** Brings the browser's history and address in line with the open pages. */
export async function followStack(pages: string[]) {
  if (depth < pages.length) while (depth < pages.length) write('pushState', pages.slice(0, depth + 1))
  else {
    if (depth > pages.length) await travel(pages.length - depth)
    write('replaceState', pages)
  }
}

/** Leaves the app for where the user came from. */
export const leaveHistory = () => history.go(-1 - depth)

export interface Move {
  /** The stack that the entry stands for; absent for an address typed by hand. */
  pages?: string[]
  address: string
  /** The browser showed its own transition already. */
  animated: boolean
  /** False once the app itself has moved on. */
  isCurrent: () => boolean
}

/** Reports the user's steps in the history; gives the stack that stood here before a reload. */
export function startHistory(onMove: (move: Move) => void): string[] {
  addEventListener('popstate', event => {
    if (arrived) return arrived()
    const pages: string[] | undefined = event.state?.pages
    depth = pages ? pages.length : depth + 1
    const here = depth
    const address = location.hash.slice(1)
    onMove({ pages, address, animated: event.hasUAVisualTransition, isCurrent: () => depth === here })
  })
  if (!history.state) write('replaceState', [])
  const before: string[] = history.state.pages
  depth = before.length
  return before
}
