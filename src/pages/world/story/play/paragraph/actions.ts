import { objectPick } from '@vueuse/core'
import { computed, proxyRefs, ref, shallowRef, watch } from 'vue'
import { api } from '@/api'
import { isMissing } from '@/api/errors'
import type { StoryPlayState } from '@/api/modules/story-reader'
import { copyText } from '@/platform/clipboard'
import { withLoading } from '@/shell/loading'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { useUnsavedWork } from '@/utils/app/unsaved-work'
import { repeatIfLost } from '@/utils/async/write'
import type { Play } from '../play'
import type { StoryMessageView } from '../text/messages'
import type { Text } from '../text/text'
import type { Turns } from '../turns/turns'

const maxChars = 1200

interface Modules {
  play: Play
  turns: Turns
  text: Text
}

/** Deletes, edits or copies one message. */
export function createParagraphActions({ play, turns, text }: Modules) {
  const message = shallowRef<StoryMessageView>()
  const isOpen = ref(false)
  const isEditing = ref(false)
  const isDeleteAsked = ref(false)
  const isUser = computed(() => message.value?.role === 'user')
  /** A longer passage keeps its length as the limit, so that editing it cuts nothing. */
  const limit = computed(() => Math.max(maxChars, message.value?.content.length ?? 0))

  /** By message key. An edit outlasts the back press, until it is saved, cancelled or reset. */
  const drafts = ref<Record<string, string>>({})
  const draft = computed({
    get: () => drafts.value[message.value?.key ?? ''] ?? message.value?.content ?? '',
    set: content => (drafts.value[message.value!.key] = content),
  })
  const resetDraft = () => delete drafts.value[message.value!.key]

  const work = useUnsavedWork({
    // The message of a draft may be gone: deleted, or replaced by another version.
    read: () =>
      objectPick(
        drafts.value,
        text.entries.map(({ key }) => key),
      ),
    restore(data) {
      drafts.value = data
      message.value = text.entries.find(({ key }) => key in data)
      isEditing.value = !!message.value
    },
  })
  watch(() => play.state, work.markSaved, { once: true })

  function open(entry: StoryMessageView) {
    if (!(entry.editable || entry.undelivered) || turns.isResponding) return
    message.value = entry
    isOpen.value = true
  }

  const close = () => (isOpen.value = isEditing.value = isDeleteAsked.value = false)

  function cancelEdit() {
    resetDraft()
    isEditing.value = false
  }

  async function copy() {
    close()
    if (await copyText(message.value!.content)) showToast(t('story.segCopied'), { icon: 'success' })
  }

  /** After a failure everything stays open. */
  async function change(request: () => Promise<StoryPlayState | null>): Promise<boolean> {
    try {
      const changed = play.change(() => repeatIfLost(request))
      play.applyState(await withLoading(t('common.pleaseWait'), changed))
      close()
      return true
    } catch (error) {
      showFailure(error, t('story.loadFail'))
      return false
    }
  }

  const remove = () =>
    change(() =>
      api.story.deleteMessage(message.value!.id ?? '').catch(error => {
        if (isMissing(error)) return api.story.playState(play.playId) // deleted by an earlier try
        throw error
      }),
    )

  async function saveEdit() {
    const [messageId, content] = [message.value!.id ?? '', draft.value.trim()]
    if (!content) return showToast(t('story.editEmpty'))
    if (!isUser.value) {
      if (!(await change(() => api.story.editMessage({ messageId, content })))) return
      showToast(t('story.editSaved'), { icon: 'success' })
    } else {
      if (turns.isResponding) return
      // The new answer is typed on the page. If it fails, the editor returns with the text.
      close()
      if (!(await turns.editUserMessage(messageId, content))) return (isEditing.value = true)
    }
    message.value = { ...message.value!, content }
    resetDraft()
  }

  return proxyRefs({
    message,
    isOpen,
    isEditing,
    isDeleteAsked,
    draft,
    isUser,
    limit,
    open,
    resetDraft,
    cancelEdit,
    copy,
    remove,
    saveEdit,
  })
}
