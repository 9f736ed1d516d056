import { computed, proxyRefs, shallowRef } from 'vue'
import { api } from '@/api'
import type { CommentAccess } from '@/api/modules/comment'
import { askConfirm } from '@/shell/dialogs'
import { openPage } from '@/shell/pages'
import { isSignedIn, openLogin } from '@/api/login'
import { t } from '@/texts'
import { useLoader } from '@/utils/async/loader'

/** Whether the user may see and write comments. */
export function useCommentAccess() {
  /** Undefined until it is known. */
  const current = shallowRef<CommentAccess>()
  const hidden = { visible: false, canComment: false }
  const loader = useLoader(() => api.comment.access(), {
    onData: ({ data }) => (current.value = data ?? hidden),
  })

  /** A failure keeps what is known. Until it is, a user whose login has expired sees what a visitor does. */
  async function check() {
    if (isSignedIn()) await loader.load()
    if (!isSignedIn()) current.value ??= { ...hidden, blockReason: 'NOT_LOGIN' }
  }

  async function promptRealName() {
    if (current.value?.blockReason === 'NOT_LOGIN') return openLogin()
    const agreed = await askConfirm({
      title: t('entryComment.realNameTitle'),
      content: t('entryComment.realNameContent'),
      confirmText: t('entryComment.goRealName'),
      tone: 'gold',
    })
    if (agreed) await openPage('pages/user/identityAuth/index')
  }

  return proxyRefs({
    current,
    /** The request failed and nothing is known. */
    failed: computed(() => loader.failed && !current.value),
    error: computed(() => loader.error),
    check,
    promptRealName,
    forget() {
      loader.cancel()
      current.value = undefined
    },
    /** The service refused a comment for want of identity verification. */
    requireRealName() {
      current.value = { visible: !!current.value?.visible, canComment: false, blockReason: 'REAL_NAME' }
      void promptRealName()
    },
  })
}
