import { repeatIfLost } from './write'

interface Change<Value> {
  /** The value shown before this change. */
  from: Value
  to: Value
  show: (value: Value) => void
  /** Saves `to`, by `repeatIfLost`. It may return the value that the service has stored, such as a new count. */
  save: () => Promise<Value | void>
}

/**
 * Returns a function that shows a change at once and saves it afterwards; its promise rejects if saving fails.
 * Changes with the same key are saved one after the other. When the latest one fails, the last saved value is shown
 * again; the failure of an earlier one undoes nothing.
 */
export function createOptimistic<Value>() {
  const pending = new Map<unknown, { saved: Value; last?: Change<Value>; queue?: Promise<void> }>()

  return (key: unknown, change: Change<Value>): Promise<void> => {
    const entry = pending.get(key) ?? { saved: change.from }
    pending.set(key, entry)
    entry.last = change
    change.show(change.to)

    async function save() {
      try {
        entry.saved = (await repeatIfLost(change.save)) ?? change.to
      } finally {
        if (entry.last === change) {
          pending.delete(key)
          if (entry.saved !== change.to) change.show(entry.saved)
        }
      }
    }
    return (entry.queue = entry.queue ? entry.queue.then(save, save) : save())
  }
}
