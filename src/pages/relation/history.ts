import { computed, proxyRefs, ref, shallowRef } from 'vue'
import { buildGraphPayload, mergeGraphs, type Graph } from './model'

const maxSnapshots = 50

/** Without the names and pictures of the dolls, which a save does not send. */
const savedPartOf = (graph?: Graph) => graph && JSON.stringify(buildGraphPayload(graph))

/** The graph on screen with its undo steps. Assigning `graph` records no step; `commit` does. */
export function createHistory() {
  const graph = shallowRef<Graph>()
  /** The graph that the user's edits are compared with, as the service has it. */
  const stored = shallowRef<Graph>()
  const snapshots = shallowRef<(Graph | undefined)[]>([])
  const index = ref(0)

  function restore(at: number) {
    if (!snapshots.value[at]) return
    index.value = at
    graph.value = snapshots.value[at]
  }

  function reset(loaded?: Graph) {
    graph.value = stored.value = loaded
    snapshots.value = [loaded]
    index.value = 0
  }

  return proxyRefs({
    graph,
    stored,
    canUndo: computed(() => index.value > 0),
    canRedo: computed(() => index.value < snapshots.value.length - 1),
    undo: () => restore(index.value - 1),
    redo: () => restore(index.value + 1),
    reset,
    /** Lays the user's edits over the latest stored graph. Undo steps that would take back what is new in it end. */
    rebase(latest: Graph) {
      const merged = mergeGraphs(stored.value!, graph.value!, latest)
      if (savedPartOf(merged) === savedPartOf(graph.value)) graph.value = merged
      else reset(merged)
      stored.value = latest
    },
    commit(next = graph.value) {
      graph.value = next
      if (savedPartOf(next) === savedPartOf(snapshots.value[index.value])) return
      snapshots.value = [...snapshots.value.slice(0, index.value + 1), next].slice(-maxSnapshots)
      index.value = snapshots.value.length - 1
    },
  })
}

export type History = ReturnType<typeof createHistory>
