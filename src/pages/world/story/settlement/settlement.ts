import { computed, proxyRefs, ref } from 'vue'
import { api } from '@/api'
import type { SettlementCommit, SettlementItem } from '@/api/modules/story-reader'
import { withLoading } from '@/shell/loading'
import { goBack, useClosePage, usePageQuery } from '@/shell/pages'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { useUnsavedWork } from '@/utils/app/unsaved-work'
import { useLoader } from '@/utils/async/loader'
import { sendOnce } from '@/utils/async/write'
import { isOn, readList } from '@/utils/format/values'

type SettlementChoice = SettlementCommit['choice']

export function useSettlement() {
  const { playId = '', mode, chapterIndex } = usePageQuery('pages/world/story/settlement/index')
  const closePage = useClosePage()
  const items = ref<SettlementItem[]>([])
  const writeBack = ref(false)
  /** The line that is being rewritten. */
  const editing = ref<SettlementItem>()
  /** Stays set after a success, so that nothing is committed again while the page waits to close. */
  const committing = ref<SettlementChoice>()

  const loader = useLoader(
    () =>
      mode === 'view'
        ? api.story.settlementView(playId, chapterIndex || undefined)
        : api.story.settle(playId),
    {
      onData(data) {
        writeBack.value = isOn(data?.writeBackDefault)
        items.value = readList(data?.items).map(({ text, source, checked }) => ({
          text: text?.trim() ?? '',
          source: source?.trim() ?? '',
          checked: isOn(checked ?? true),
        }))
        work.markSaved()
      },
    },
  )
  void loader.load()
  const work = useUnsavedWork({
    read: () => ({ items: items.value, writeBack: writeBack.value, chapter: loader.data?.chapterNo }),
    restore(data) {
      // Another device may have settled the chapter.
      if (data.chapter !== loader.data?.chapterNo || loader.data?.readonly) return
      items.value = data.items
      writeBack.value = data.writeBack
    },
  })

  const filledItems = computed(() =>
    items.value.map(item => ({ ...item, text: item.text.trim() })).filter(({ text }) => text),
  )
  const selectedCount = computed(() => filledItems.value.filter(({ checked }) => checked).length)
  const needsSelection = computed(() => items.value.length > 0 && !selectedCount.value)

  function toggleEdit(item?: SettlementItem) {
    if (editing.value) editing.value.text = editing.value.text.trim()
    editing.value = editing.value === item ? undefined : item
    if (editing.value) editing.value.checked = true
  }

  const send = sendOnce({
    send: api.story.settleCommit,
    async find() {
      const status = (await api.story.playState(playId))?.status
      if (status && status !== 'chapter_end') return { lastChapter: status === 'finished' }
    },
  })

  async function commit(choice: SettlementChoice) {
    if (committing.value) return
    if (choice === 'kept' && needsSelection.value) return showToast(t('story.settlePickOne'))
    committing.value = choice
    try {
      const request = send({
        playId: Number(playId),
        chapterIndex: (loader.data?.chapterNo ?? 1) - 1,
        choice,
        items: filledItems.value,
        writeBackToAgent: choice === 'kept' && !!loader.data?.hasCast && writeBack.value,
      })
      const result = await withLoading(t('common.saving'), request)
      toggleEdit()
      work.markSaved()
      if (choice === 'replay' || !result?.lastChapter) return closePage()
      showToast(t('story.settleFinishedTitle'), { icon: 'success' })
      closePage({ after: 900, by: () => goBack(2) })
    } catch (error) {
      committing.value = undefined
      showFailure(error, t('story.loadFail'))
    }
  }

  return proxyRefs({
    loader,
    items,
    writeBack,
    editing,
    committing,
    selectedCount,
    needsSelection,
    toggleEdit,
    commit,
  })
}
