import { computed, shallowReactive } from 'vue'
import { topPage, type Page } from './pages'

const tasks = shallowReactive(new Set<{ title: string; page?: Page }>())

/** The newest running task of the top page. */
export const currentLoading = computed(() => [...tasks].findLast(({ page }) => page === topPage()))

/** Blocks the top page with a spinner until `work` settles, and returns its result. A toast does not lift the mask. */
export async function withLoading<T>(title: string, work: Promise<T>): Promise<T> {
  const task = { title, page: topPage() }
  tasks.add(task)
  try {
    return await work
  } finally {
    tasks.delete(task)
  }
}
