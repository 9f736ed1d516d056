import { host } from '@/platform/host'
import { describeError } from '@/platform/log'
import { ignoreLoadFailure } from '@/shell/quiet-load'
import type * as events from './events'

/** Kept, because two imports that overlap may end in either order. */
let reporters: Promise<typeof events> | undefined

/**
 * Tells the advertising channels of an event: `attribution(report => report.registered('email'))`. The reporters
 * load on first use, keep the order of the calls and never throw. A plain browser has no install to attribute.
 */
export function attribution(tell: (report: typeof events) => void) {
  if (!host().osName) return
  reporters ??= import('./events')
  reporters.then(tell).catch(error => {
    reporters = undefined
    ignoreLoadFailure(error)
    console.warn('[attribution] not reported', describeError(error))
  })
}
