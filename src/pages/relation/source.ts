import { computed, proxyRefs, ref, shallowRef } from 'vue'
import { api } from '@/api'
import { describeError } from '@/platform/log'
import { withLoading } from '@/shell/loading'
import { showToast } from '@/shell/toast'
import { exclusive } from '@/utils/async/exclusive'
import { useLoader } from '@/utils/async/loader'
import { readList } from '@/utils/format/values'
import type { History } from './history'
import {
  buildGraphPayload,
  isMissingGraphError,
  mergeAgentLists,
  normalizeAgents,
  normalizeEdge,
  normalizeNodes,
  readGraph,
  type RelationAgentItem,
} from './model'
import { texts } from './texts'
import { showFailure } from '@/utils/app/failure'

const report = (fallback: string) => (error: unknown) => showFailure(error, fallback)

/** A doll without a stored graph gets one that holds only itself, and that is saved at once. */
async function fetchGraph(doll: RelationAgentItem) {
  const { data } = await api.agentRelation.getGraph(doll.agentId).catch((error: unknown) => {
    if (isMissingGraphError(error)) return { data: null }
    throw error
  })
  const graph = readGraph(doll, data)
  if (!readList(data?.nodes).length)
    await api.agentRelation
      .saveGraph(buildGraphPayload(graph))
      .catch((error: unknown) => console.warn('[relation] 初始化关系图保存失败:', describeError(error)))
  return { graph, doll: { ...doll, agentName: data?.graphAgentName || doll.agentName } }
}

/** Every exchange with the service. `history.graph` is set only while it holds the chosen doll's own graph. */
export function useGraphSource(
  history: History,
  wantedId: string | undefined,
  onSelect: (agentId: string) => void,
) {
  const doll = shallowRef<RelationAgentItem>()
  const saving = ref(false)
  let latestSave: { agentId: string; done: Promise<void> } | undefined

  /** A request that overtook the doll's save would read the old graph, or be undone by the save. */
  const afterSave = async ({ agentId }: RelationAgentItem) => {
    if (latestSave?.agentId === agentId) await latestSave.done
  }

  const own = useLoader(async () => normalizeAgents((await api.agent.getAgentList()).data, true), {
    onError: report(texts.ownLoadFailed),
  })
  const candidates = useLoader(
    async () => normalizeAgents((await api.agentRelation.getCandidates({ keyword: '', limit: 100 })).data),
    { onError: report(texts.candidatesLoadFailed) },
  )
  const stored = useLoader((chosen: RelationAgentItem) => afterSave(chosen).then(() => fetchGraph(chosen)), {
    onData(loaded) {
      doll.value = loaded.doll
      history.reset(loaded.graph)
    },
    onError: report(texts.loadFailed),
  })

  function selectGraphAgent(chosen: RelationAgentItem) {
    doll.value = chosen
    history.reset()
    onSelect(chosen.agentId)
    void stored.load(chosen)
  }

  async function open() {
    void candidates.load()
    await own.load()
    const first = own.data?.find(({ agentId }) => !wantedId || agentId === wantedId)
    if (first) selectGraphAgent(first)
  }
  void open()

  const save = exclusive(saving, async () => {
    const sent = history.graph
    if (!sent) return
    const request = api.agentRelation.saveGraph(buildGraphPayload(sent))
    const done = request.then(({ data }) => {
      // Edits made meanwhile, and another doll's graph, are newer than the response.
      if (history.graph === sent)
        history.graph = {
          ...sent,
          nodes: data?.nodes ? normalizeNodes(data.nodes) : sent.nodes,
          edges: data?.edges?.map(normalizeEdge) ?? sent.edges,
        }
      showToast(texts.saved, { icon: 'success' })
    }, report(texts.saveFailed))
    latestSave = { agentId: sent.graphAgentId, done }
    await done
  })

  async function clear(cleared: RelationAgentItem) {
    try {
      await afterSave(cleared)
      await api.agentRelation.clearGraph(cleared.agentId)
      showToast(texts.clear.done, { icon: 'success' })
      selectGraphAgent(cleared)
    } catch (error) {
      report(texts.clear.failed)(error)
    }
  }

  return proxyRefs({
    doll,
    own,
    saving,
    loading: computed(() => own.loading || stored.loading),
    error: computed(() => stored.error ?? own.error),
    /** The nodes, the user's dolls and the candidates. */
    allDolls: computed(() =>
      mergeAgentLists(history.graph?.nodes ?? [], own.data ?? [], candidates.data ?? []),
    ),
    selectGraphAgent,
    retry: () => (doll.value ? selectGraphAgent(doll.value) : open()),
    saveGraph: save,
    clearGraph: () => withLoading(texts.clear.title, clear(doll.value!)),
  })
}
