import { objectPick } from '@vueuse/core'
import { computed, proxyRefs, ref, shallowRef, watch } from 'vue'
import { api } from '@/api'
import { ApiError, isMissing, settled } from '@/api/errors'
import { readForChange } from '@/api/login'
import type { StoryPlayState } from '@/api/modules/story-reader'
import { copyText } from '@/platform/clipboard'
import { askConfirm } from '@/shell/dialogs'
import { withLoading } from '@/shell/loading'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { useUnsavedWork } from '@/utils/app/unsaved-work'
import { repeatIfLost } from '@/utils/async/write'
import { readList } from '@/utils/format/values'
import type { Play } from '../play'
import { messageKey, type StoryMessageView } from '../text/messages'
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
  /** The keys of the messages that the user knew when choosing this one. */
  let known: string[] = []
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

  function choose(entry: StoryMessageView, entries = text.entries) {
    message.value = entry
    known = entries.map(({ key }) => key)
  }

  const work = useUnsavedWork({
    // The message of a draft may be gone, or the story may have gone on from it.
    read: () =>
      objectPick(
        drafts.value,
        text.entries.flatMap(({ key, canEdit }) => (canEdit ? key : [])),
      ),
    restore(data) {
      drafts.value = data
      const index = text.entries.findIndex(({ key, canEdit }) => canEdit && key in data)
      if (index < 0) return
      // What follows the answer may have been read since.
      choose(text.entries[index], text.entries.slice(0, index + 2))
      isEditing.value = true
    },
  })
  watch(() => play.state, work.markSaved, { once: true })

  function open(entry: StoryMessageView) {
    if (!(entry.editable || entry.undelivered) || turns.isResponding) return
    choose(entry)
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

  /**
   * Sends a request that also removes all that follows the message. If the story has gone on since the user chose it,
   * perhaps on another device, they are asked first.
   */
  async function removeRest(request: () => Promise<StoryPlayState | null>) {
    const latest = await readForChange(() => api.story.playState(play.playId))
    if (!readList(latest?.messages).every((one, index) => known.includes(messageKey(one, index)))) {
      play.applyState(latest)
      isDeleteAsked.value = false // this question takes its place
      const title = t('common.changedElsewhereTitle')
      const content = t('story.segAddedSince')
      if (!(await askConfirm({ tone: 'warning', title, content })))
        throw settled(new ApiError(0, undefined, 'Not removed'))
      choose(message.value!) // a second try does not ask again
    }
    return request()
  }

  const deleteMessage = () =>
    api.story.deleteMessage(message.value!.id ?? '').catch(error => {
      if (isMissing(error)) return api.story.playState(play.playId) // deleted by an earlier try
      throw error
    })
  const remove = () => change(() => removeRest(deleteMessage))

  async function saveEdit() {
    const messageId = message.value!.id ?? ''
    const content = draft.value.trim()
    if (!content) return showToast(t('story.editEmpty'))
    if (!isUser.value) {
      if (!(await change(() => api.story.editMessage({ messageId, content })))) return
      showToast(t('story.editSaved'), { icon: 'success' })
    } else {
      if (turns.isResponding) return
      // The new answer is typed on the page. If it fails, the editor returns with the text.
      close()
      const edit = () => removeRest(() => api.story.editMessage({ messageId, content }))
      if (!(await turns.run(edit))) return (isEditing.value = true)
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
