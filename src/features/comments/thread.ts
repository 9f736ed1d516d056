import { proxyRefs, ref, shallowRef, watch, type Ref } from 'vue'
import { api } from '@/api'
import { ApiError, failureText } from '@/api/http'
import type { CommentTarget } from '@/api/modules/comment'
import { askAction, askConfirm } from '@/shell/dialogs'
import { showToast } from '@/shell/toast'
import { userStore } from '@/store/user'
import { t } from '@/texts'
import { toComment, type Comment } from './comment'
import { useCommentAccess } from './comment-access'
import { useCommentList } from './comment-list'

export const MAX_LENGTH = 500
const identityNeeded = 50053
const reportReasons = [
  'report.hateSpeech',
  'report.abuseHarassment',
  'report.violentSpeech',
  'report.childSafety',
  'report.illegalBehavior',
  'report.spam',
]

export type CommentThread = ReturnType<typeof useCommentThread>

const showFailure = (error: unknown, fallback: string) =>
  showToast(failureText(error, fallback), { icon: 'error' })

/** Starts over whenever the target or the signed-in user changes. */
export function useCommentThread(target: Readonly<Ref<CommentTarget>>, returnUrl: () => string) {
  const access = useCommentAccess(returnUrl)
  const list = useCommentList(() => target.value)
  const draft = ref('')
  const replyTo = shallowRef<{ comment: Comment; rootId: string }>()
  const submitting = ref(false)
  let deleting = false

  async function init() {
    if (!target.value.targetId) return
    await access.check()
    if (!access.current?.visible) list.clear()
    else if (!list.roots.loaded && !list.roots.loading) await list.roots.reload()
  }

  watch(target, () => (draft.value = ''))
  watch(
    [target, () => userStore.state.token],
    () => {
      access.forget()
      list.clear()
      replyTo.value = undefined
      void init()
    },
    { immediate: true },
  )

  /** False when the user may not write, and is told why. */
  function startReply(comment: Comment, rootId: string): boolean {
    if (access.current?.canComment) replyTo.value = { comment, rootId }
    else void access.promptRealName()
    return !!access.current?.canComment
  }

  /** True when a new root comment now heads the list. */
  async function submit(): Promise<boolean> {
    const content = draft.value.trim()
    if (!content) showToast(t('entryComment.emptyContent'))
    if (!content || submitting.value) return false
    const [sentTo, answered] = [target.value, replyTo.value]
    submitting.value = true
    try {
      const { data } = await api.comment.save({ ...sentTo, content, replyToId: answered?.comment.id })
      showToast(t('entryComment.sent'), { icon: 'success' })
      if (sentTo !== target.value) return false
      // What was typed or chosen during the request belongs to the next comment.
      if (draft.value.trim().startsWith(content))
        draft.value = draft.value.trim().slice(content.length).trim()
      if (replyTo.value === answered) replyTo.value = undefined
      if (answered) list.addReply(answered.rootId, toComment(data))
      else void list.roots.refresh()
      return !answered
    } catch (error) {
      if (error instanceof ApiError && Number(error.code) === identityNeeded) access.requireRealName()
      else showFailure(error, t('entryComment.failed'))
      return false
    } finally {
      submitting.value = false
    }
  }

  async function confirmDelete(comment: Comment, rootId: string) {
    if (deleting) return
    const title = t(comment.id === rootId ? 'entryComment.deleteFloorTitle' : 'entryComment.deleteTitle')
    if (!(await askConfirm({ title, confirmText: t('entryComment.delete'), tone: 'danger' }))) return
    deleting = true
    try {
      await api.comment.remove(comment.id)
      showToast(t('entryComment.deleted'), { icon: 'success' })
      if ([replyTo.value?.comment.id, replyTo.value?.rootId].includes(comment.id)) replyTo.value = undefined
      list.remove(rootId, comment)
    } catch (error) {
      showFailure(error, t('entryComment.deleteFailed'))
    }
    deleting = false
  }

  async function reportComment(comment: Comment) {
    if (comment.reported) return showToast(t('entryComment.reportedTip'))
    const items = reportReasons.map(key => t(key))
    const reason = items[await askAction({ items })]
    if (!reason) return
    try {
      const { data } = await api.comment.report({ id: comment.id, reason })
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
    replyTo,
    submitting,
    /** For a return to the page, where the user may have been verified meanwhile. */
    recheckAccess() {
      if (access.current && !access.current.canComment) void init()
    },
    startReply,
    cancelReply: () => (replyTo.value = undefined),
    submit,
    confirmDelete,
    reportComment,
  })
}
