import type { Ref } from 'vue'

type Action<Args extends unknown[], Result> = (...args: Args) => Promise<Result>

/**
 * Wraps an action so that a call is ignored while an earlier one runs, as on a double tap. `busy` is true for that
 * time; actions that share it exclude each other.
 */
export function exclusive<Args extends unknown[], Result>(
  ...options: [action: Action<Args, Result>] | [busy: Ref<boolean>, action: Action<Args, Result>]
): Action<Args, Result | undefined> {
  const [busy, action] = options.length === 2 ? options : [{ value: false }, options[0]]
  return async (...args) => {
    if (busy.value) return undefined
    busy.value = true
    try {
      return await action(...args)
    } finally {
      busy.value = false
    }
  }
}
