import { computed, getCurrentScope, proxyRefs, reactive, toRef } from 'vue'
import { api } from '@/api'
import { failureCode } from '@/api/errors'
import { useDraftImport } from '@/features/story/drafting/draft-import'
import { showDraftingFailure } from '@/features/story/drafting/failure'
import {
  composeMemberQuestion,
  dailyLimitCode,
  membersOnlyCode,
  offerMembership,
} from '@/features/story/drafting/membership'
import { tileSheetKindOf, type TileSheetKind } from '@/features/story/tile-sheet'
import { askConfirm } from '@/shell/dialogs'
import { onBackPress, onPageShow, openPage } from '@/shell/pages'
import { localeStore } from '@/store/locale'
import { waitingStories } from '@/store/unsaved-stories'
import { userStore } from '@/store/user'
import { t } from '@/texts'
import { exclusive } from '@/utils/async/exclusive'
import { useLoader } from '@/utils/async/loader'

export function useComposing(engine: string) {
  const scope = getCurrentScope()!
  const form = reactive({ title: '', opening: '' })
  const draft = useDraftImport(engine, form)
  /** Earlier stories that still wait for the editor. */
  const waiting = computed(() => (draft.busy ? [] : waitingStories()))
  const isComplete = computed(() => !!form.title.trim() && !!form.opening.trim())
  const tileSheet = reactive({ visible: false, kind: 'enable' as TileSheetKind })
  const quota = useLoader(() => api.story.composeQuota())
  onPageShow(() => void quota.load())

  const quotaText = computed(() => {
    if (!quota.data) return t('story.compose.quotaUnknown')
    const { dailyLimit, remaining } = quota.data
    return dailyLimit ? t('story.compose.quotaLeft', [remaining]) : t('story.compose.quotaMemberOnly')
  })

  async function handleFailure(error?: unknown) {
    if (!scope.active) return
    const code = failureCode(error)
    const kind = tileSheetKindOf(error)
    if (kind) {
      Object.assign(tileSheet, { visible: true, kind })
    } else if (code === membersOnlyCode) {
      if (quota.data) quota.data.dailyLimit = 0
      const question = { ...composeMemberQuestion(quota.data), cancelText: t('story.compose.goImport') }
      // On top of this page, which keeps the wish.
      if ((await offerMembership(question)) === 'cancel')
        await openPage('pages/world/story/import/index', { engine })
    } else if (code === dailyLimitCode) {
      if (quota.data) quota.data.remaining = 0
      await askConfirm({
        title: t('story.compose.limitTitle'),
        content: t('story.compose.limitTip'),
        tone: 'warning',
        showCancel: false,
      })
    } else showDraftingFailure(error, t('story.compose.fail'))
  }

  const request = exclusive(toRef(draft, 'busy'), async () => {
    draft.issues = []
    try {
      const reply = await api.story.compose({
        engine,
        title: form.title.trim(),
        opening: form.opening.trim(),
        lang: localeStore.state.locale,
      })
      if (reply?.result?.content) return reply
      void handleFailure()
    } catch (error) {
      void handleFailure(error)
    }
  })

  async function compose() {
    const owner = userStore.storageId('')
    const reply = isComplete.value ? await request() : undefined
    if (!reply?.result) return
    // It has been paid for: keep it before any question, even if the page has closed.
    draft.keepComposed(reply.result, owner)
    if (reply.quota) quota.data = reply.quota
    await draft.receive(reply.result, reply.markdown)
  }

  // The composition goes on without the page, and waits for the next visit.
  onBackPress(() => {
    if (draft.busy) draft.markSaved()
  })

  return proxyRefs({ draft, form, waiting, isComplete, tileSheet, quotaText, compose })
}
