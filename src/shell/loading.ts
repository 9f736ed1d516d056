import { computed, shallowReactive, type MaybeRefOrGetter } from 'vue'
import { openConfirm } from './dialogs'
import { addHook, appBackHandlers, topPage, type Page } from './pages'

const tasks = shallowReactive(new Set<{ title: MaybeRefOrGetter<string>; page?: Page }>())

/** The newest running task of the top page. A question that comes up meanwhile can be answered. */
export const currentLoading = computed(() =>
  openConfirm.value ? undefined : [...tasks].findLast(({ page }) => page === topPage()),
)

let writeCount = 0

/** Counts a request by which the user changes something at the service, as long as it runs. */
export function trackWrite<T>(request: Promise<T>): Promise<T> {
  writeCount++
  return request.finally(() => writeCount--)
}

/**
 * Blocks the top page with a spinner until `work` settles, and returns its result. A toast does not lift the mask. The
 * back press does nothing while the mask covers a write, which would go on without the page.
 */
export async function withLoading<T>(title: MaybeRefOrGetter<string>, work: Promise<T>): Promise<T> {
  const task = { title, page: topPage() }
  const release = addHook(appBackHandlers, () => currentLoading.value === task && writeCount > 0)
  tasks.add(task)
  try {
    return await work
  } finally {
    tasks.delete(task)
    release()
  }
}
