/*
 * Runs the service's check of the script and the editor's actions for drafts, trials and
 * publishing. An action passes its own checks and the login and language questions before it
 * saves, and only a successful save leads on to the toast, the trial page or the publication.
 * Failures of saving and publishing share one reporter, which prefers the sheet of refused texts.
 * Once a publication succeeds, `isSubmitted` stays true and stops further drafts and publications.
 */
import { computed, proxyRefs, ref } from 'vue'
import { api } from '@/api'
import { failureText, isSettled } from '@/api/errors'
import { requireLogin } from '@/api/login'
import { publishStory } from '@/features/story/own-stories'
import { withLoading } from '@/shell/loading'
import { openPage, relaunchPage, topPage, useClosePage, usePage } from '@/shell/pages'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { exclusive } from '@/utils/async/exclusive'
import { useLoader } from '@/utils/async/loader'
import { readList } from '@/utils/format/values'
import { ask, warn } from '../dialogs'
import type { Quotas } from '../quotas'
import type { Story } from '../story'
import type { View } from '../view'
import type { Refusals } from './refusals'
import type { Saves } from './saves'

export type Lint = ReturnType<typeof createLint>

/** The service's check of the whole script. */
export function createLint(saves: Saves) {
  // The draft is built anew for each run, so the check also covers edits that are not saved yet.
  const result = useLoader(() => api.story.lint(saves.draft()), {
    onError: error => showFailure(error, t('story.lintFail')),
  })
  const count = (level: string) => readList(result.data).filter(issue => issue.level === level).length
  return proxyRefs({
    /** Undefined before the first run. */
    issues: computed(() => result.data),
    isRunning: computed(() => result.loading),
    hasErrors: computed(() => count('error') > 0),
    summary: computed(() => t('story.lintSummary', [count('error'), count('warn')])),
    run: result.load,
    clear() {
      // Without the cancel, a check still running could bring its issues back after the reset.
      result.cancel()
      result.data = undefined
    },
  })
}

interface Modules {
  story: Story
  quotas: Quotas
  view: View
  refusals: Refusals
  saves: Saves
  lint: Lint
}

/** Saving a draft, the trial and publishing. */
export function createActions({ story, quotas, view, refusals, saves, lint }: Modules) {
  const page = usePage()
  const closePage = useClosePage()
  const isSubmitted = ref(false)
  // Saves and questions take time, and the user may have moved to another page meanwhile. Sheets,
  // dialogs and the trial then have no place here.
  const isOnTop = () => page === topPage()
  const maySave = async () =>
    (await requireLogin({ content: t('story.loginToSave') })) && saves.confirmLanguage()

  /** Shows refused texts in their sheet; any other failure in a dialog with this title, or else in a toast. */
  function report(error: unknown, fallback: string, title?: string) {
    // `show` comes first because it also records the refused texts. They stay marked in the editor
    // even when another page is on top and the failure goes on to a toast.
    if (refusals.show(error) && isOnTop()) return
    if (title && isOnTop() && !isSettled(error)) void warn(title, failureText(error, fallback))
    else showFailure(error, fallback)
  }

  // A reported failure resolves to false, just like a save that the user declined, so callers need
  // a single check.
  const trySave = (options: { ifChanged?: boolean; failureTitle?: string } = {}) =>
    withLoading(t('common.saving'), saves.save(options)).catch((error: unknown) => {
      report(error, t('story.saveFail'), options.failureTitle)
      return false
    })

  const saveDraft = exclusive(async () => {
    if (isSubmitted.value) return // a save that arrived after the submission would end its review
    if ((await maySave()) && (await trySave())) showToast(t('story.savedDraft'), { icon: 'success' })
  })

  const runTrial = exclusive(async () => {
    if (view.blockOnMissing() || !(await maySave())) return
    const isSaved = await trySave({ ifChanged: true, failureTitle: t('story.trialBlockedTitle') })
    if (!isSaved || !isOnTop()) return
    // A new story gets its id during the save above, so the id can be read only now.
    if (story.id === undefined) showToast(t('story.trialFail'), { icon: 'error' })
    else await openPage('pages/world/story/play/index', { storyId: story.id, trial: 1 })
  })

  const publish = exclusive(async () => {
    // The first check that objects ends the chain, so the user gets one message at a time, length
    // before missing parts.
    if (isSubmitted.value || quotas.blockOnExcess() || view.blockOnMissing()) return
    const isConfirmed = await ask({
      title: t('story.publishConfirmTitle'),
      content: t('story.publishConfirmTip'),
      confirmText: t('story.publish'),
    })
    const failureTitle = t('story.publishBlockedTitle')
    if (!isConfirmed || !(await maySave()) || !(await trySave({ failureTitle }))) return
    try {
      // Thrown inside the `try`, so a missing id is reported like a failed publication and also
      // starts the check of the script.
      if (story.id === undefined) throw new Error('The save returned no id')
      await withLoading(t('common.saving'), publishStory(story.id))
    } catch (error) {
      report(error, t('story.publishFail'), failureTitle)
      return void lint.run()
    }
    // Set before the delayed close, so that a tap during the delay cannot save or publish again.
    isSubmitted.value = true
    story.status = 'pending'
    showToast(t('story.submittedOk'), { icon: 'success' })
    closePage({ after: 900, by: () => relaunchPage('pages/world/index/index') })
  })

  return proxyRefs({ isSubmitted, saveDraft, runTrial, publish })
}
