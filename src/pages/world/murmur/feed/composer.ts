import { computed, proxyRefs, ref, shallowRef } from 'vue'
import { api } from '@/api'
import type { MurmurComment, MurmurCommentDraft, MurmurPost } from '@/api/modules/murmur'
import { addComment, fetchPost, isDollReply } from '@/features/murmur/post'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { useUnsavedWork } from '@/utils/app/unsaved-work'
import { exclusive } from '@/utils/async/exclusive'
import { createOnce } from '@/utils/async/write'
import type { Feed } from './feed'

interface Dependencies {
  feed: Feed
  latest: (post: MurmurPost) => MurmurPost
  afterSend: () => void
}

/** The bar in which the user writes a comment. */
export function createComposer({ feed, latest, afterSend }: Dependencies) {
  const text = ref('')
  const sending = ref(false)
  /** Set while the bar is open. */
  const target = shallowRef<{ post: MurmurPost; reply?: MurmurComment }>()

  const placeholder = computed(() => {
    const name = target.value?.reply?.agentName
    return name ? t('murmur.replyPlaceholder', { name }) : t('murmur.inputPlaceholder')
  })

  /** Only a doll's reply can be answered; a tap on the user's own comment comments on the post. */
  function toggle(post: MurmurPost, comment?: MurmurComment) {
    target.value = target.value
      ? undefined
      : { post, reply: comment && isDollReply(comment) ? comment : undefined }
  }

  useUnsavedWork({ read: () => text.value.trim(), restore: unsaved => (text.value = unsaved) }).markSaved()

  const save = createOnce({
    send: async (comment: MurmurCommentDraft) => (await api.murmur.comment(comment)).data,
    list: async ({ murmurId }) => (await fetchPost(latest({ id: murmurId }))).comments ?? [],
    isAlike: (comment, { content }) => !isDollReply(comment) && comment.content === content,
  })

  const send = exclusive(sending, async () => {
    const draft = text.value
    const sentTo = target.value
    if (!draft.trim() || !sentTo) return
    const { post, reply } = sentTo
    try {
      const saved = await save({ murmurId: post.id, content: draft.trim(), replyToId: reply?.id })
      // What was typed during the request stays.
      if (text.value.startsWith(draft)) text.value = text.value.slice(draft.length)
      if (target.value === sentTo) target.value = { post }
      if (saved) addComment(latest(post), saved)
      const willReply = saved?.replyPending !== false
      showToast(t(willReply ? 'murmur.sendSuccess' : 'murmur.quotaOutNoReply'))
      if (willReply) feed.expectReply()
      afterSend()
    } catch (error) {
      showFailure(error, t('common.networkError'))
    }
  })

  return proxyRefs({
    text,
    sending,
    target,
    placeholder,
    toggle,
    send,
    close: () => (target.value = undefined),
  })
}
