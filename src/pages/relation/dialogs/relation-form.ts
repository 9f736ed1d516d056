import { computed, proxyRefs, reactive, ref } from 'vue'
import { showToast } from '@/shell/toast'
import { matchesKeyword } from '@/utils/format/search'
import type { History } from '../history'
import { addAgentToGraph, splitRelationDescriptions, type RelationAgentItem } from '../model'
import { texts } from '../texts'

export type End = 'source' | 'target'

/** The dialog that adds or edits a line. */
export function createRelationForm(history: History, allDolls: () => RelationAgentItem[]) {
  const open = ref(false)
  /** -1 for a new line. */
  const editedIndex = ref(-1)
  const ends = reactive({ source: '', target: '' })
  const descriptions = ref([''])
  /** The end whose doll is being picked, in place of the form. */
  const picker = ref<End>()
  const keyword = ref('')

  const dollAt = (end: End) => allDolls().find(doll => doll.agentId === ends[end])
  const targets = computed(() =>
    allDolls().filter(
      ({ agentId, own }) => agentId !== ends.source && (own || agentId === history.graph?.graphAgentId),
    ),
  )
  const targetFirstDoll = () => (ends.target = targets.value[0]?.agentId ?? '')
  const hasPreset = (preset: string) => descriptions.value.some(text => text.trim() === preset)

  function show(index: number, source: string, relationName = '') {
    editedIndex.value = index
    ends.source = source
    descriptions.value = splitRelationDescriptions(relationName)
    picker.value = undefined
    open.value = true
  }

  function removeDescriptions(matches: (text: string, index: number) => boolean) {
    const kept = descriptions.value.filter((text, index) => !matches(text, index))
    descriptions.value = kept.length ? kept : ['']
  }

  function confirm() {
    const relationName = descriptions.value.flatMap(text => text.trim() || []).join('；')
    if (!open.value || !history.graph) return
    if (!ends.source || !ends.target) return showToast(texts.form.needsEnds)
    if (ends.source === ends.target) return showToast(texts.form.sameEnds)
    if (!relationName) return showToast(texts.form.needsDescription)
    const graph = addAgentToGraph(history.graph, dollAt('target'))
    const edges = [...graph.edges]
    const index = editedIndex.value < 0 ? edges.length : editedIndex.value
    edges[index] = { sourceAgentId: ends.source, targetAgentId: ends.target, relationName }
    history.commit({ ...graph, edges })
    open.value = false
  }

  return proxyRefs({
    open,
    ends,
    descriptions,
    picker,
    keyword,
    title: computed(() =>
      picker.value
        ? texts.form[picker.value].title
        : editedIndex.value < 0
          ? texts.form.add
          : texts.form.edit,
    ),
    options: computed(() =>
      (picker.value === 'source' ? (history.graph?.nodes ?? []) : targets.value).filter(doll =>
        matchesKeyword(keyword.value, doll.agentName || texts.unnamedDoll),
      ),
    ),
    dollAt,
    hasPreset,
    confirm,
    openAdd(sourceId: string) {
      show(-1, sourceId)
      targetFirstDoll()
    },
    openEdit(index: number) {
      const edge = history.graph!.edges[index]
      show(index, edge.sourceAgentId, edge.relationName)
      ends.target = edge.targetAgentId
    },
    /** Leaves a picker for the form, and closes the form. */
    back() {
      open.value = !!picker.value
      picker.value = undefined
    },
    openPicker(end: End) {
      keyword.value = ''
      picker.value = end
    },
    choose({ agentId }: RelationAgentItem) {
      if (!picker.value) return
      ends[picker.value] = agentId
      if (ends.source === ends.target) targetFirstDoll()
      picker.value = undefined
    },
    togglePreset(preset: string) {
      if (hasPreset(preset)) return removeDescriptions(text => text.trim() === preset)
      const blank = descriptions.value.findIndex(text => !text.trim())
      descriptions.value[blank < 0 ? descriptions.value.length : blank] = preset
    },
    addDescription: () => descriptions.value.push(''),
    removeDescription: (at: number) => removeDescriptions((_, index) => index === at),
  })
}
