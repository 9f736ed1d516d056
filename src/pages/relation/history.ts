import { computed, proxyRefs, ref, shallowRef } from 'vue'
import type { Graph } from './model'

const maxSnapshots = 50

/** The graph on screen with its undo steps. Assigning `graph` records no step; `commit` does. */
export function createHistory() {
  const graph = shallowRef<Graph>()
  const snapshots = shallowRef<(Graph | undefined)[]>([])
  const index = ref(0)

  function restore(at: number) {
    if (!snapshots.value[at]) return
    index.value = at
    graph.value = snapshots.value[at]
  }

  return proxyRefs({
    graph,
    canUndo: computed(() => index.value > 0),
    canRedo: computed(() => index.value < snapshots.value.length - 1),
    undo: () => restore(index.value - 1),
    redo: () => restore(index.value + 1),
    reset(loaded?: Graph) {
      graph.value = loaded
      snapshots.value = [loaded]
      index.value = 0
    },
    commit(next = graph.value) {
      graph.value = next
      if (JSON.stringify(next) === JSON.stringify(snapshots.value[index.value])) return
      snapshots.value = [...snapshots.value.slice(0, index.value + 1), next].slice(-maxSnapshots)
      index.value = snapshots.value.length - 1
    },
  })
}

export type History = ReturnType<typeof createHistory>
