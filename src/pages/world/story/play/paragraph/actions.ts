import { computed, proxyRefs, ref, shallowRef } from 'vue'
import { api } from '@/api'
import type { StoryPlayState } from '@/api/modules/story-reader'
import { copyText } from '@/platform/clipboard'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { exclusive } from '@/utils/async/exclusive'
import type { Play } from '../play'
import type { StoryMessageView } from '../text/messages'
import type { Turns } from '../turns/turns'

const maxChars = 1200

/** Deletes, edits or copies one message. */
export function createParagraphActions(play: Play, turns: Turns) {
  const message = shallowRef<StoryMessageView>()
  const isOpen = ref(false)
  const isEditing = ref(false)
  const isDeleteAsked = ref(false)
  const draft = ref('')
  const busy = ref(false)
  const isUser = computed(() => message.value?.role === 'user')
  /** A longer passage keeps its length as the limit, so that editing it cuts nothing. */
  const limit = computed(() => Math.max(maxChars, message.value?.content.length ?? 0))

  function open(entry: StoryMessageView) {
    if (!entry.editable || turns.isResponding) return
    message.value = entry
    isOpen.value = true
  }

  const close = () => (isOpen.value = isEditing.value = isDeleteAsked.value = false)
  const resetDraft = () => (draft.value = message.value!.content)

  function openEdit() {
    resetDraft()
    isEditing.value = true
  }

  async function copy() {
    close()
    if (await copyText(message.value!.content)) showToast(t('story.segCopied'), { icon: 'success' })
  }

  /** After a failure everything stays open. */
  const change = exclusive(busy, async (request: () => Promise<StoryPlayState | null>, doneText?: string) => {
    try {
      play.applyState(await request())
      close()
      if (doneText) showToast(doneText, { icon: 'success' })
    } catch (error) {
      showFailure(error, t('story.loadFail'))
    }
  })

  const remove = () => change(() => api.story.deleteMessage(message.value!.id ?? ''))

  async function saveEdit() {
    const [messageId, content] = [message.value!.id ?? '', draft.value.trim()]
    if (!content) return showToast(t('story.editEmpty'))
    if (!isUser.value)
      return change(() => api.story.editMessage({ messageId, content }), t('story.editSaved'))
    if (turns.isResponding) return
    // The new answer is typed on the page. If it fails, the editor returns with the text.
    close()
    if (!(await turns.editUserMessage(messageId, content))) isEditing.value = true
  }

  return proxyRefs({
    message,
    isOpen,
    isEditing,
    isDeleteAsked,
    draft,
    busy,
    isUser,
    limit,
    open,
    openEdit,
    resetDraft,
    copy,
    remove,
    saveEdit,
  })
}
