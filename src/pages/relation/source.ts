import { computed, proxyRefs, shallowRef } from 'vue'
import { api } from '@/api'
import { withLoading } from '@/shell/loading'
import { showToast } from '@/shell/toast'
import { showFailure } from '@/utils/app/failure'
import { useLoader } from '@/utils/async/loader'
import { ensureDeleted } from '@/utils/async/write'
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

const report = (fallback: string) => (error: unknown) => showFailure(error, fallback)

async function fetchGraph(doll: RelationAgentItem) {
  const { data } = await api.agentRelation.getGraph(doll.agentId).catch((error: unknown) => {
    if (isMissingGraphError(error)) return { data: null }
    throw error
  })
  return {
    graph: readGraph(doll, data),
    doll: { ...doll, agentName: data?.graphAgentName || doll.agentName },
  }
}

/** Every exchange with the service. `history.graph` is set only while it holds the chosen doll's own graph. */
export function useGraphSource(
  history: History,
  work: { markSaved: () => void },
  wantedId: string | undefined,
  onSelect: (agentId: string) => void,
) {
  const doll = shallowRef<RelationAgentItem>()

  const own = useLoader(async () => normalizeAgents((await api.agent.getAgentList()).data, true), {
    onError: report(texts.ownLoadFailed),
  })
  const candidates = useLoader(
    async () => normalizeAgents((await api.agentRelation.getCandidates({ keyword: '', limit: 100 })).data),
    { onError: report(texts.candidatesLoadFailed) },
  )
  const stored = useLoader(fetchGraph, {
    onData(loaded) {
      doll.value = loaded.doll
      history.reset(loaded.graph)
      work.markSaved()
    },
    onError: report(texts.loadFailed),
  })

  const fetchLatest = async () => (await fetchGraph(doll.value!)).graph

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

  async function save() {
    history.rebase(await fetchLatest())
    const sent = history.graph!
    const { data } = await api.agentRelation.saveGraph(buildGraphPayload(sent))
    history.graph = history.stored = {
      ...sent,
      nodes: data?.nodes ? normalizeNodes(data.nodes) : sent.nodes,
      edges: data?.edges?.map(normalizeEdge) ?? sent.edges,
    }
    work.markSaved()
    showToast(texts.saved, { icon: 'success' })
  }

  async function clear(cleared: RelationAgentItem) {
    await ensureDeleted(() => api.agentRelation.clearGraph(cleared.agentId))
    showToast(texts.clear.done, { icon: 'success' })
    selectGraphAgent(cleared)
  }

  return proxyRefs({
    doll,
    own,
    loading: computed(() => own.loading || stored.loading),
    error: computed(() => stored.error ?? own.error),
    /** The nodes, the user's dolls and the candidates. */
    allDolls: computed(() =>
      mergeAgentLists(history.graph?.nodes ?? [], own.data ?? [], candidates.data ?? []),
    ),
    fetchLatest,
    selectGraphAgent,
    retry: () => (doll.value ? selectGraphAgent(doll.value) : open()),
    saveGraph: () => withLoading(texts.saving, save()).catch(report(texts.saveFailed)),
    clearGraph: () => withLoading(texts.clear.title, clear(doll.value!)).catch(report(texts.clear.failed)),
  })
}
