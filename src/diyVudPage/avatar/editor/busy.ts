import { computed, proxyRefs, shallowReactive } from 'vue'

/** The overlay on the model area. It stays until the last of overlapping tasks has ended. */
export function createBusy() {
  const tasks = shallowReactive(new Set<{ text: string }>())
  return proxyRefs({
    /** Of the newest task; empty when there is none. */
    text: computed(() => [...tasks].at(-1)?.text ?? ''),
    async during<Result>(text: string, work: () => Promise<Result>): Promise<Result> {
      const task = { text }
      tasks.add(task)
      try {
        return await work()
      } finally {
        tasks.delete(task)
      }
    },
  })
}

export type Busy = ReturnType<typeof createBusy>
