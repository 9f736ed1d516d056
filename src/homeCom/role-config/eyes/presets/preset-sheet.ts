import { computed, proxyRefs, reactive, ref, watch } from 'vue'
import { askConfirm } from '@/shell/dialogs'
import { withLoading } from '@/shell/loading'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { succeeds } from '@/utils/app/failure'
import type { Member } from '../../member'
import type { Editor } from '../editor/editor'
import { filterItems, keyOnEye, systemPresetCategories, type EyeLibraryItem, type PresetTab } from './items'
import type { Library } from './library'

export type PresetSheet = ReturnType<typeof createPresetSheet>

interface Dependencies {
  library: Library
  editor: Editor
  member: Member
}

const categoryLabels = new Map([
  ['glass', 'roleConfig.tabGlass'],
  ['natural', 'roleConfig.tabNatural'],
  ['dream', 'roleConfig.tabDream'],
])

function categoryTab(category: string) {
  const label = categoryLabels.get(category.toLowerCase())
  return { id: `cat:${category}` as const, text: label ? t(label) : category }
}

/** The whole library with tabs and a search. One item is marked for use; own ones can be selected for deletion. */
export function createPresetSheet({ library, editor, member }: Dependencies) {
  const visible = ref(false)
  const tab = ref<PresetTab>('all')
  const markedKey = ref('')
  const searching = ref(false)
  const keyword = ref('')
  const selecting = ref(false)
  const selectedKeys = reactive(new Set<string>())
  const deleting = ref(false)

  const tabs = computed<{ id: PresetTab; text: string }[]>(() => [
    { id: 'all', text: t('roleConfig.tabAll') },
    { id: 'mine', text: t('roleConfig.tabMine') },
    { id: 'gif', text: t('roleConfig.eyes.tabGif') },
    ...systemPresetCategories(library.items).map(categoryTab),
    { id: 'plus', text: t('roleConfig.tabPlus') },
  ])
  watch(tabs, now => {
    if (!now.some(({ id }) => id === tab.value)) tab.value = 'all'
  })

  function setSearching(on: boolean) {
    searching.value = on
    keyword.value = ''
  }

  function setSelecting(on: boolean) {
    selecting.value = on
    selectedKeys.clear()
  }

  /** Shows this tab, unfiltered, with this item marked. */
  function show(inTab: PresetTab, key: string) {
    tab.value = inTab
    markedKey.value = key
    setSearching(false)
    setSelecting(false)
    visible.value = true
  }

  function tap(item: EyeLibraryItem) {
    if (!selecting.value) {
      if (member.requireUnlocked(item)) markedKey.value = item.key
    } else if (item.isMine && !deleting.value && !selectedKeys.delete(item.key)) selectedKeys.add(item.key)
  }

  function confirm() {
    const item = library.items.find(({ key }) => key === markedKey.value)
    if (item) editor.apply(item)
    visible.value = false
  }

  async function deleteSelected() {
    const items = library.items.filter(({ key }) => selectedKeys.has(key))
    if (deleting.value || !items.length) return
    const confirmed = await askConfirm({
      title: t('roleConfig.deleteMyEyeConfirm'),
      content: `${t('common.delete')} × ${items.length}`,
      tone: 'danger',
    })
    if (!confirmed) return
    deleting.value = true
    const deletion = withLoading(t('common.pleaseWait'), library.remove(items))
    const isDeleted = await succeeds(deletion, t('roleConfig.operationFailed'))
    deleting.value = false
    if (!isDeleted) return
    items.forEach(editor.forget)
    if (selectedKeys.has(markedKey.value)) markedKey.value = ''
    setSelecting(false)
    showToast(t('common.success'), { icon: 'success' })
  }

  return proxyRefs({
    visible,
    tab,
    tabs,
    markedKey,
    searching,
    keyword,
    selecting,
    selectedKeys,
    deleting,
    items: computed(() => filterItems(library.items, tab.value, keyword.value)),
    hasOwnItems: computed(() => library.items.some(item => item.isMine)),
    open() {
      if (library.failed) void library.load()
      show('all', keyOnEye(editor.current))
    },
    show,
    toggleSearch: () => setSearching(!searching.value),
    toggleSelecting: () => setSelecting(!selecting.value),
    tap,
    confirm,
    deleteSelected,
  })
}
