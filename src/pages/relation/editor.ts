import { computed, inject, provide, proxyRefs, ref, type InjectionKey } from 'vue'
import { askConfirm } from '@/shell/dialogs'
import { useSetPageQuery } from '@/shell/pages'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { useUnsavedWork } from '@/utils/app/unsaved-work'
import { createRelationForm } from './dialogs/relation-form'
import { createHistory } from './history'
import { findNode, getEdgeTitle, mergeGraphs, moveNode, type Position, type RelationAgentItem } from './model'
import { usePictureExport } from './picture/export'
import { useGraphSource } from './source'
import { texts } from './texts'
import { useView } from './view'

const doubleTapInterval = 320

function createEditor(wantedId?: string) {
  const selectedId = ref('')
  const ownerDialogOpen = ref(false)
  const deleteDialogOpen = ref(false)
  const history = createHistory()
  const view = useView()
  const setQuery = useSetPageQuery('pages/relation/index')
  const work = useUnsavedWork({
    read: () => history.graph && { stored: history.stored!, graph: history.graph },
    restore: ({ stored, graph }) => history.commit(mergeGraphs(stored, graph, history.stored!)),
    latest: {
      fetch: () => source.fetchLatest(),
      show(latest) {
        if (latest.graphAgentId !== history.graph?.graphAgentId || form.open) return
        history.rebase(latest)
        work.markSaved()
      },
    },
  })
  const source = useGraphSource(history, work, wantedId, agentId => {
    setQuery({ agentId })
    selectedId.value = ''
    view.zoom = 1
  })
  const form = createRelationForm(history, () => source.allDolls)
  let lastEdgeTap = { index: -1, time: 0 }

  const selectedEdges = computed(() => {
    const { graph } = history
    const nameOf = (id: string) => findNode(graph!, id)?.agentName || texts.unnamedDoll
    return (graph?.edges ?? []).flatMap((edge, index) => {
      const ends = [edge.sourceAgentId, edge.targetAgentId]
      return ends.includes(selectedId.value)
        ? { index, title: getEdgeTitle(edge), path: ends.map(nameOf).join(' — ') }
        : []
    })
  })
  const canDelete = computed(() => !!selectedId.value && selectedId.value !== history.graph?.graphAgentId)

  function addRelation(sourceId = selectedId.value) {
    if (!findNode(history.graph!, sourceId)) return showToast(texts.tools.selectFirst)
    selectedId.value = sourceId
    form.openAdd(sourceId)
  }

  return proxyRefs({
    history,
    view,
    source,
    form,
    picture: usePictureExport(history, view.size),
    selectedId,
    selectedEdges,
    canDelete,
    ownerDialogOpen,
    deleteDialogOpen,
    addRelation,
    toggleSelection: (agentId: string) => (selectedId.value = selectedId.value === agentId ? '' : agentId),
    placeNode: (agentId: string, position: Position) =>
      (history.graph &&= moveNode(history.graph, agentId, position)),
    step(direction: 'undo' | 'redo') {
      history[direction]()
      selectedId.value = ''
    },
    /** The second tap of a double tap edits the line. */
    tapEdge(index: number, { timeStamp: time }: Event) {
      const isSecond = lastEdgeTap.index === index && time - lastEdgeTap.time <= doubleTapInterval
      lastEdgeTap = { index: isSecond ? -1 : index, time }
      if (isSecond) form.openEdit(index)
    },
    async chooseOwner(doll: RelationAgentItem) {
      ownerDialogOpen.value = false
      if (await work.mayDiscard()) source.selectGraphAgent(doll)
    },
    openOwnerDialog() {
      ownerDialogOpen.value = true
      if (!source.own.data?.length) void source.own.load()
    },
    openDeleteDialog() {
      if (canDelete.value) deleteDialogOpen.value = true
      else showToast(selectedId.value ? texts.remove.notRoot : texts.tools.selectFirst)
    },
    deleteEdge(index: number) {
      const graph = history.graph!
      history.commit({ ...graph, edges: graph.edges.filter((_, at) => at !== index) })
      if (!selectedEdges.value.length) deleteDialogOpen.value = false
    },
    async confirmClear() {
      const { title, question: content } = texts.clear
      if (await askConfirm({ title, content, confirmText: t('common.confirm'), tone: 'danger' }))
        await source.clearGraph()
    },
  })
}

const editorKey: InjectionKey<ReturnType<typeof createEditor>> = Symbol('relation editor')

export function provideEditor(wantedId?: string) {
  const editor = createEditor(wantedId)
  provide(editorKey, editor)
  return editor
}

export const useEditor = () => inject(editorKey)!
