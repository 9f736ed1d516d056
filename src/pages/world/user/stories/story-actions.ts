import { proxyRefs, ref, shallowRef } from 'vue'
import { api } from '@/api'
import type { Id } from '@/api/call'
import { failureText, isSettled } from '@/api/errors'
import type { StoryListEntry } from '@/api/modules/story'
import { publishStory } from '@/features/story/own-stories'
import { openPage } from '@/shell/pages'
import { t } from '@/texts'
import { exclusive } from '@/utils/async/exclusive'
import type { PagedListState } from '@/utils/async/paged-list'
import { ensureDeleted } from '@/utils/async/write'
import { storyStatus } from './story'

/** A change that needs a confirmation. All but `request` and `tone` are text keys. */
interface StoryAction {
  request: (id: Id) => Promise<unknown>
  tone: 'gold' | 'danger'
  label: string
  question: string
  tip: string
  done: string
  failedTitle?: string
  failed?: string
}

const publish: StoryAction = {
  request: publishStory,
  tone: 'gold',
  label: 'story.publish',
  question: 'story.publishConfirmTitle',
  tip: 'story.publishConfirmTip',
  done: 'story.submittedOk',
  failedTitle: 'story.publishBlockedTitle',
  failed: 'story.publishFail',
}
const withdraw: StoryAction = {
  request: id => api.story.unpublish(id),
  tone: 'gold',
  label: 'story.withdraw',
  question: 'story.withdrawTitle',
  tip: 'story.withdrawTip',
  done: 'story.withdrawnOk',
}
const unpublish: StoryAction = {
  ...withdraw,
  label: 'story.unpublish',
  question: 'story.unpublishTitle',
  tip: 'story.unpublishTip',
  done: 'story.unpublishedOk',
}
const remove: StoryAction = {
  request: id => ensureDeleted(() => api.story.remove(id)),
  tone: 'danger',
  label: 'common.delete',
  question: 'story.deleteConfirm',
  tip: 'story.deleteTip',
  done: 'story.deletedOk',
  failed: 'worldUser.deleteFailed',
}

interface StoryDialog {
  tone: 'gold' | 'danger' | 'success'
  title: string
  content?: string
  confirmText?: string
  /** Absent on a notice. */
  run?: () => Promise<StoryDialog | undefined>
}

/** The swipe actions of the own stories. One dialog asks, waits for the service and reports the result. */
export function createStoryActions(stories: PagedListState<StoryListEntry>) {
  const dialog = shallowRef<StoryDialog>()
  const visible = ref(false)
  const busy = ref(false)

  async function perform(action: StoryAction, story: StoryListEntry): Promise<StoryDialog | undefined> {
    try {
      await action.request(story.id)
    } catch (error) {
      if (isSettled(error)) return undefined
      void stories.update() // without a reply it may have gone through
      const content = failureText(error, t(action.failed ?? 'common.networkError'))
      return { tone: 'danger', title: t(action.failedTitle ?? 'common.fail'), content }
    }
    if (action === remove) stories.remove(story)
    else void stories.refresh()
    return { tone: 'success', title: t(action.done) }
  }

  function ask(action: StoryAction, story: StoryListEntry) {
    dialog.value = {
      tone: action.tone,
      title: t(action.question),
      content: t(action.tip),
      confirmText: t(action.label),
      run: () => perform(action, story),
    }
    visible.value = true
  }

  return proxyRefs({
    dialog,
    visible,
    busy,
    actionsOf(story: StoryListEntry) {
      const button = (action: StoryAction) => ({
        text: t(action.label),
        danger: action === remove,
        run: () => ask(action, story),
      })
      const status = storyStatus(story)
      if (status === 'published') return [button(unpublish)]
      if (status === 'pending') return [button(withdraw)]
      const trial = () => openPage('pages/world/story/play/index', { storyId: story.id, trial: 1 })
      return [{ text: t('story.trial'), run: trial }, button(publish), button(remove)]
    },
    confirm: exclusive(busy, async () => {
      const result = await dialog.value?.run?.()
      if (result) dialog.value = result
      else visible.value = false
    }),
  })
}
