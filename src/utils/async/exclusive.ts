import { ref, type Ref } from 'vue'

type Action<Args extends unknown[], Result> = (...args: Args) => Promise<Result>

/** Wraps an action so that a call is ignored while an earlier one runs, as on a double tap. */
export function exclusive<Args extends unknown[], Result>(
  action: Action<Args, Result>,
): Action<Args, Result | undefined>
/** `busy` is true while the action runs. Actions that share it exclude each other. */
export function exclusive<Args extends unknown[], Result>(
  busy: Ref<boolean>,
  action: Action<Args, Result>,
): Action<Args, Result | undefined>
export function exclusive(
  first: Ref<boolean> | Action<unknown[], unknown>,
  second?: Action<unknown[], unknown>,
) {
  const [busy, action] = typeof first === 'function' ? [ref(false), first] : [first, second!]
  return async (...args: unknown[]) => {
    if (busy.value) return undefined
    busy.value = true
    try {
      return await action(...args)
    } finally {
      busy.value = false
    }
  }
}

/** Like `exclusive` for each record by itself: a call is ignored while an earlier one with the same key runs. */
export function exclusiveByKey<Args extends unknown[], Result>(
  keyOf: (...args: Args) => unknown,
  action: Action<Args, Result>,
): Action<Args, Result | undefined> {
  const running = new Set<unknown>()
  return async (...args) => {
    const key = keyOf(...args)
    if (running.has(key)) return undefined
    running.add(key)
    try {
      return await action(...args)
    } finally {
      running.delete(key)
    }
  }
}
