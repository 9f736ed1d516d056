import { promiseTimeout, useEventListener, useIntervalFn } from '@vueuse/core'
import { proxyRefs, ref, watch } from 'vue'
import { failureText } from '@/api/http'
import { hasText } from '@/features/story/script'
import { emitAppEvent, useAppEvent } from '@/shell/events'
import { withLoading } from '@/shell/loading'
import { onPageUnload, useClosePage } from '@/shell/pages'
import { userStore } from '@/store/user'
import { t } from '@/texts'
import { exclusive } from '@/utils/async/exclusive'
import { ask, askToDiscard } from '../dialogs'
import type { Story } from '../story'
import { belongsToUser, type Backup } from './backup'
import type { Refusals } from './refusals'
import type { Saves } from './saves'
import { offerUnsavedStory, trackLateSave } from './unsaved'

export type Leaving = ReturnType<typeof createLeaving>

/** How long leaving waits for its save. */
const patienceMs = 1200
const backupIntervalMs = 15_000

/** However the page closes, its script is saved, discarded by the user, or offered back to them. */
export function createLeaving(story: Story, saves: Saves, refusals: Refusals, backup: Backup) {
  const closePage = useClosePage()
  const isLeaving = ref(false)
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

  const requestLeave = exclusive(isLeaving, async () => {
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

  const updateBackup = () => (wouldLoseWork() ? backup.write() : backup.remove())
  useIntervalFn(updateBackup, backupIntervalMs)
  useAppEvent('app:hide', updateBackup)
  useEventListener('pagehide', updateBackup)
  watch(() => story.stored, updateBackup)
  useEventListener('beforeunload', event => wouldLoseWork() && event.preventDefault())

  async function finishAfterUnload() {
    const storedAtUnload = story.stored
    const settled = saves.settled()
    if (story.id !== undefined) trackLateSave(story.id, settled)
    updateBackup()
    const error = await settled
    updateBackup()
    if (story.stored !== storedAtUnload) emitAppEvent('story:saved-late')
    // If somebody else has signed in, the backup waits for its author.
    if (wouldLoseWork() && (!userStore.isLoggedIn() || belongsToUser(story.owner))) {
      const { id, owner, engine, status, script } = story
      await offerUnsavedStory({ id, owner, engine, status, script, error })
      backup.remove()
    }
    backup.release()
  }
  onPageUnload(() => void finishAfterUnload())

  return proxyRefs({ isLeaving, requestLeave, discard })
}
