import { promiseTimeout } from '@vueuse/core'
import { ref } from 'vue'
import { failureText, isRefusal } from '@/api/errors'
import { requireLogin } from '@/api/login'
import { fingerprintOf } from '@/features/story/script'
import { askQuestion, openConfirm } from '@/shell/dialogs'
import { emitAppEvent } from '@/shell/events'
import { withLoading } from '@/shell/loading'
import { onPageUnload, openPage, topPage, useClosePage, usePage } from '@/shell/pages'
import { findUnsavedStory } from '@/store/unsaved-stories'
import { t } from '@/texts'
import { exclusive } from '@/utils/async/exclusive'
import { ask } from '../dialogs'
import type { Story } from '../story'
import type { Copy } from './copy'
import type { Refusals } from './refusals'
import type { Saves } from './saves'

/** How long leaving waits for its save. */
const patienceMs = 1200

/** However the page closes, its text is saved, discarded by the user, or kept on the device. */
export function createLeaving(story: Story, copy: Copy, saves: Saves, refusals: Refusals) {
  const page = usePage()
  const closePage = useClosePage()
  const isLeaving = ref(false)
  /** The save on leaving, which may end after the page has closed. Resolves to its error. */
  let save: Promise<unknown> | undefined

  function discard() {
    story.stored = fingerprintOf(story.script)
    copy.update()
  }
  page.works.push({ isUnsaved: () => !isLeaving.value && copy.isUnsaved(), discard })

  function discardAndClose() {
    refusals.clear()
    discard()
    closePage()
  }

  const requestLeave = exclusive(isLeaving, async () => {
    if (!copy.hasContent()) return closePage()
    const isConfirmed = await ask({
      title: t('story.leaveTitle'),
      content: t('story.leaveTip'),
      cancelText: t('story.leaveStay'),
      confirmText: t('story.leaveGo'),
    })
    if (!isConfirmed) return
    if (!(await requireLogin({ content: t('story.loginToSave') }))) return closePage()
    if (!(await saves.confirmLanguage())) return

    save = saves.save({ ifChanged: true }).then(
      () => undefined,
      (error: unknown) => error,
    )
    let error = await withLoading(t('common.saving'), Promise.race([save, promiseTimeout(patienceMs)]))
    if (openConfirm.value || page !== topPage()) error = await save // the user is asked to renew the login
    if (refusals.show(error, { onLeaving: true })) return
    if (!isRefusal(error)) return closePage() // what could not be sent stays on the device
    // Only the button discards: back and a tap beside the card keep the script.
    const answer = await askQuestion({
      title: t('story.saveBlockedTitle'),
      content: failureText(error, t('story.saveFail')),
      cancelText: t('story.saveBlockedDiscard'),
      confirmText: t('story.saveBlockedFix'),
      maskClosable: true,
    })
    if (answer === 'cancel') discardAndClose()
  })

  onPageUnload(async () => {
    copy.update()
    if (!save || !copy.isUnsaved()) return
    const error = await save
    if (!error) return emitAppEvent('story:saved-late')
    const key = story.key()
    if (!findUnsavedStory(key)) return // discarded, or somebody else has signed in
    const isWanted = await ask({
      title: t('story.saveBlockedTitle'),
      content: [
        failureText(error, t('story.saveFail')),
        t('story.unsavedTip', [story.script.title || t('story.untitled')]),
      ].join('\n\n'),
      cancelText: t('story.tileSheetLater'),
      confirmText: t('story.unsavedResume'),
    })
    if (isWanted)
      void openPage(
        'pages/world/story/editor/index',
        story.id === undefined ? { draft: key } : { id: story.id },
      )
  })

  return { requestLeave, discardAndClose }
}
