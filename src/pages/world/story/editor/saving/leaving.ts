import { promiseTimeout, useEventListener } from '@vueuse/core'
import { failureText } from '@/api/http'
import { hasText } from '@/features/story/script'
import { withLoading } from '@/shell/loading'
import { onPageUnload, useClosePage } from '@/shell/pages'
import { t } from '@/texts'
import { exclusive } from '@/utils/async/exclusive'
import { ask, askToDiscard } from '../dialogs'
import type { Story } from '../story'
import type { Refusals } from './refusals'
import type { Saves } from './saves'
import { offerUnsavedStory, trackLateSave } from './unsaved'

/** How long leaving waits for its save. */
const patienceMs = 1200

/** However the page closes, its script is saved, discarded by the user, or offered back to them. */
export function createLeaving(story: Story, saves: Saves, refusals: Refusals) {
  const closePage = useClosePage()
  let isDiscarded = false

  function isDirty() {
    const { script } = story
    const isDressed = script.cover || script.openingMarkup || Object.keys(script.panelTheme).length
    return hasText(script) || !!isDressed || (story.id !== undefined && story.isChanged())
  }
  const wouldLoseWork = () => !isDiscarded && isDirty() && story.isChanged()

  function discard() {
    isDiscarded = true
    refusals.clear()
    closePage()
  }

  const requestLeave = exclusive(async () => {
    if (!isDirty()) return closePage()
    const isConfirmed = await ask({
      title: t('story.leaveTitle'),
      content: t('story.leaveTip'),
      cancelText: t('story.leaveStay'),
      confirmText: t('story.leaveGo'),
    })
    if (!isConfirmed || !(await saves.confirmLanguage())) return
    try {
      const saved = saves.save({ ifChanged: true })
      await withLoading(t('common.saving'), Promise.race([saved, promiseTimeout(patienceMs)]))
      closePage()
    } catch (error) {
      if (refusals.show(error, { onLeaving: true })) return
      if (await askToDiscard(failureText(error, t('story.saveFail')))) discard()
    }
  })

  onPageUnload(() => {
    const settled = saves.settled()
    if (story.id !== undefined) trackLateSave(story.id, settled)
    void settled.then(error => {
      const { id, engine, status, script } = story
      if (wouldLoseWork()) return offerUnsavedStory({ id, engine, status, script, error })
    })
  })
  useEventListener('beforeunload', event => wouldLoseWork() && event.preventDefault())

  return { requestLeave, discard }
}
