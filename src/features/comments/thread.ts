/*
 * Runs the comment thread of one target, joining access, the list, the draft and the writes. A
 * change of target or signed-in user clears access and list, then checks access again; the answer
 * sets `access.current.visible`, and a watcher on it loads or clears the root comments. Drafts
 * live outside the thread in a map shared by its instances. Submitting and deleting wait for the
 * service before they change the list.
 */
import { computed, proxyRefs, ref, shallowReactive, watch, type Ref } from 'vue'
import { api } from '@/api'
import { failureCode } from '@/api/errors'
import type { CommentTarget } from '@/api/modules/comment'
import { reportReasons } from '@/features/world/report-reasons'
import { askAction, askConfirm } from '@/shell/dialogs'
import { showToast } from '@/shell/toast'
import { userStore } from '@/store/user'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { exclusiveByKey } from '@/utils/async/exclusive'
import { createOnce, ensureDeleted } from '@/utils/async/write'
import { toComment, type Comment } from './comment'
import { useCommentAccess } from './comment-access'
import { useCommentList } from './comment-list'

export const MAX_LENGTH = 500
const identityNeeded = 50053

/**
 * Without `replyTo` the draft becomes a new root comment.
 */
interface Draft {
  text: string
  replyTo?: { comment: Comment; rootId: string }
}

/** By user and target. They outlive the thread, as a stray tap closes the sheet that holds it. */
const drafts = new Map<string, Draft>()

/**
 * Shallow, so that `text` and `replyTo` are tracked while the chosen `replyTo` object stays
 * unwrapped and can be compared by identity in `submit`.
 */
function draftFor({ targetType, targetId }: CommentTarget): Draft {
  const key = JSON.stringify([userStore.storageId(), targetType, targetId])
  if (!drafts.has(key)) drafts.set(key, shallowReactive({ text: '' }))
  return drafts.get(key)!
}

/** Starts over whenever the target or the signed-in user changes. */
export function useCommentThread(target: Readonly<Ref<CommentTarget>>) {
  const access = useCommentAccess()
  const list = useCommentList(() => target.value)
  const draft = computed(() => draftFor(target.value))
  const submitting = ref(false)

  async function init() {
    if (target.value.targetId) await access.check()
  }
  // Runs only when visibility itself changes. A recheck or `requireRealName` that alters just
  // `canComment` leaves the loaded pages alone.
  watch(
    () => access.current?.visible,
    isVisible => void (isVisible ? list.roots.reload() : list.clear()),
  )

  watch(
    [target, userStore.storageId],
    () => {
      // Forgetting first cancels a check still running for the previous target or user, before
      // `init` starts the next one.
      access.forget()
      list.clear()
      void init()
    },
    { immediate: true },
  )

  /** False when the user may not write, and is told why. */
  function startReply(comment: Comment, rootId: string): boolean {
    if (access.current?.canComment) draft.value.replyTo = { comment, rootId }
    else void access.promptRealName()
    return !!access.current?.canComment
  }

  const cancelReply = () => (draft.value.replyTo = undefined)

  const save = createOnce({
    send: async ({ text: content, replyTo }: Draft) =>
      (await api.comment.save({ ...target.value, content, replyToId: replyTo?.comment.id })).data,
    list: ({ replyTo }) => list.fetchNewest(replyTo?.rootId),
    isAlike: ({ mine, content }, { text }) => !!mine && content === text,
  })

  /** True when a new root comment now heads the list. */
  async function submit(): Promise<boolean> {
    // Holds on to this draft object, since `draft.value` may be that of another target or user
    // once the request ends.
    const sent = draft.value
    const content = sent.text.trim()
    if (!content) showToast(t('entryComment.emptyContent'))
    if (!content || submitting.value) return false
    const answered = sent.replyTo
    submitting.value = true
    try {
      const saved = await save({ text: content, replyTo: answered })
      showToast(t('entryComment.sent'), { icon: 'success' })
      // What was typed or chosen during the request belongs to the next comment.
      if (sent.text.trim().startsWith(content)) sent.text = sent.text.trim().slice(content.length).trim()
      // Choosing another comment meanwhile creates a new object, so that choice survives.
      if (sent.replyTo === answered) sent.replyTo = undefined
      // The list now shows another target; only the old draft needed tidying.
      if (sent !== draft.value) return false
      // A saved reply is added to its floor without a request. A root comment, or a reply for
      // which nothing came back, refreshes the roots.
      if (answered && saved) list.addReply(answered.rootId, toComment(saved))
      else void list.roots.refresh()
      return !answered
    } catch (error) {
      // The draft is untouched on failure, so the text is still there after the identity check.
      if (failureCode(error) === identityNeeded) access.requireRealName()
      else showFailure(error, t('entryComment.failed'))
      return false
    } finally {
      submitting.value = false
    }
  }

  const confirmDelete = exclusiveByKey(
    ({ id }) => id,
    async (comment: Comment, rootId: string) => {
      const title = t(comment.id === rootId ? 'entryComment.deleteFloorTitle' : 'entryComment.deleteTitle')
      if (!(await askConfirm({ title, confirmText: t('entryComment.delete'), tone: 'danger' }))) return
      try {
        await ensureDeleted(() => api.comment.remove(comment.id))
        showToast(t('entryComment.deleted'), { icon: 'success' })
        // Read after the waits, as a reply may have been chosen meanwhile. Deleting root 7 also
        // cancels a reply to comment 9 in its floor, because that draft has `rootId` 7.
        const { replyTo } = draft.value
        if (comment.id === replyTo?.comment.id || comment.id === replyTo?.rootId) cancelReply()
        list.remove(rootId, comment)
      } catch (error) {
        showFailure(error, t('entryComment.deleteFailed'))
      }
    },
  )

  async function reportComment(comment: Comment) {
    if (comment.reported) return showToast(t('entryComment.reportedTip'))
    const items = reportReasons.map(key => t(key))
    // An index outside the list gives undefined and ends here without a request.
    const reason = items[await askAction({ items })]
    if (!reason) return
    try {
      const { data } = await api.comment.report({ id: comment.id, reason })
      // Marked locally, so the next attempt stops at the first line.
      comment.reported = true
      if (data === false) showToast(t('entryComment.reportedTip'))
      else showToast(t('entryComment.reportDone'), { icon: 'success' })
    } catch (error) {
      showFailure(error, t('entryComment.reportFailed'))
    }
  }

  return proxyRefs({
    access,
    list,
    draft,
    submitting,
    init,
    /** For a return to the page, where the user may have been verified meanwhile. */
    recheckAccess() {
      // Does nothing while the first check is still running or when the user may already comment.
      if (access.failed || (access.current && !access.current.canComment)) void init()
    },
    startReply,
    cancelReply,
    submit,
    confirmDelete,
    reportComment,
  })
}
