/*
 * Links a list of murmur posts to the service, with the dialogs and toasts around each request. A
 * long press goes through `openMenu` to `choose`, which closes the menu and starts a deletion, a
 * new reply or the loading of the history; `pickVersion` then works on that loaded history. Likes
 * and comments change locally after the service has answered, on the object that `latest` finds by
 * id at that moment.
 */
import { proxyRefs, ref, shallowRef } from 'vue'
import { api } from '@/api'
import type { Id } from '@/api/call'
import type { RegenVersion } from '@/api/modules/appChat'
import type { MurmurComment, MurmurPost } from '@/api/modules/murmur'
import { askConfirm } from '@/shell/dialogs'
import { withLoading } from '@/shell/loading'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { showFailure, succeeds } from '@/utils/app/failure'
import { exclusive, exclusiveByKey } from '@/utils/async/exclusive'
import { useLoader } from '@/utils/async/loader'
import type { PagedListState } from '@/utils/async/paged-list'
import { createOnce, ensureDeleted } from '@/utils/async/write'
import {
  fetchPost,
  isDollReply,
  isReplyTo,
  menuOptions,
  removeComment,
  setActiveReply,
  type MenuOption,
} from './post'

/** In client coordinates. */
export interface Point {
  x: number
  y: number
}

/**
 * Carries its post and comment along, because the menu they came from is already cleared when a
 * version is picked.
 */
interface ReplyHistory {
  post: MurmurPost
  commentId: Id
  versions: (RegenVersion & { id: Id })[]
}

export type MurmurCommentActions = ReturnType<typeof useMurmurCommentActions>

/** Liking, and what a long press on a post or comment offers. `MurmurActionLayers` shows the menu and the history. */
export function useMurmurCommentActions(posts: PagedListState<MurmurPost>, afterGenerate?: () => void) {
  // Undefined while no menu is open. Being shallow, it keeps `post` and `comment` as the objects
  // that were passed in.
  const menu = shallowRef<{
    point: Point
    options: MenuOption[]
    post: MurmurPost
    comment?: MurmurComment
  }>()
  const isHistoryOpen = ref(false)
  const selecting = ref(false)

  /** The list may have been reloaded during a request. */
  const latest = (post: MurmurPost) => posts.items.find(({ id }) => id === post.id) ?? post

  /** After a failure the heart shows what the service has; if that is unknown too, it stays as it was. */
  const toggleLike = exclusiveByKey(
    ({ id }: MurmurPost) => id,
    async post => {
      const like = async () => (await api.murmur.like(post.id)).data
      const now = await like().catch(() => fetchPost(post).catch(() => post))
      // Without a count in the answer, the number known before the tap stays.
      Object.assign(latest(post), { liked: !!now?.liked, likeCount: now?.likeCount ?? post.likeCount })
    },
  )

  // `remove` comes as a function so that nothing is sent before the user agrees.
  async function confirmDeletion(content: string, remove: () => Promise<void>) {
    if (!(await askConfirm({ title: t('common.tips'), content, tone: 'danger' }))) return
    if (await succeeds(remove(), t('murmur.deleteFailed'))) showToast(t('murmur.deleteSuccess'))
  }

  const deletePost = (post: MurmurPost) =>
    confirmDeletion(t('murmur.confirmDeletePost'), async () => {
      await ensureDeleted(() => api.murmur.deletePost(post.id))
      // Comes after the request, so a failed deletion leaves the post in the list.
      posts.remove(post)
    })

  const deleteComment = (post: MurmurPost, comment: MurmurComment) =>
    confirmDeletion(
      t(isDollReply(comment) ? 'murmur.confirmDeleteReply' : 'murmur.confirmDeleteComment'),
      async () => {
        await ensureDeleted(() => api.murmur.deleteComment(comment.id))
        removeComment(latest(post), comment)
      },
    )

  const requestReply = createOnce({
    send: async ({ commentId }: { postId: Id; commentId: Id }) =>
      (await api.murmur.regenerateReply(commentId)).data,
    // `latest` turns the bare id into the listed post, whose `agentId` `fetchPost` needs.
    list: async ({ postId }) => (await fetchPost(latest({ id: postId }))).comments ?? [],
    isAlike: (reply, { commentId }) => isReplyTo(reply, commentId),
  })

  // `commentId` is the user's comment, not the reply to be replaced. An answer without an id
  // leaves the post alone and counts as failed; `afterGenerate` runs after success and failure
  // alike.
  async function regenerate(post: MurmurPost, commentId: Id) {
    try {
      const reply = await withLoading(t('murmur.regenerating'), requestReply({ postId: post.id, commentId }))
      if (reply?.id) setActiveReply(latest(post), commentId, reply, true)
      showToast(t(reply?.id ? 'murmur.regenerateSuccess' : 'murmur.regenerateFailed'))
    } catch (error) {
      showFailure(error, t('murmur.regenerateFailed'))
    }
    afterGenerate?.()
  }

  const history = useLoader(
    async (post: MurmurPost, commentId: Id): Promise<ReplyHistory> => {
      const { data } = await api.murmur.replyHistory(commentId)
      const versions = data.map(({ id, content, active }) => ({
        id,
        text: content ?? '',
        current: active === 1,
      }))
      // Turns the service's order round: 1, 2, 3 becomes 3, 2, 1. Reversing in place is fine,
      // since `map` has made a new array.
      return { post, commentId, versions: versions.reverse() }
    },
    {
      onData({ versions }) {
        // An empty history opens nothing; a toast takes its place.
        isHistoryOpen.value = versions.length > 0
        if (!versions.length) showToast(t('murmur.selectHistoryEmpty'))
      },
      onError: error => showFailure(error, t('murmur.selectHistoryEmpty')),
    },
  )

  const pickVersion = exclusive(selecting, async (picked: RegenVersion) => {
    const { post, commentId, versions } = history.data!
    // Compares by identity, so `picked` must be an entry of the loaded list; a copy is ignored,
    // and so is the version already shown.
    const version = versions.find(other => other === picked)
    if (!version || version.current) return
    try {
      const { data } = await api.murmur.selectReply(version.id)
      isHistoryOpen.value = false
      if (!data?.id) return
      // `false` keeps `replyHistoryCount`: going back from the third version to the first still
      // leaves three.
      setActiveReply(latest(post), commentId, data, false)
      showToast(t('murmur.selectSuccess'))
    } catch (error) {
      showFailure(error, t('common.fail'))
    }
  })

  function openMenu(point: Point, post: MurmurPost, comment?: MurmurComment) {
    menu.value = { point, post, comment, options: menuOptions(post, comment) }
  }

  function choose(option: MenuOption) {
    if (!menu.value) return
    const { post, comment } = menu.value
    // Cleared before anything is started, so a second tap finds no menu and does nothing.
    menu.value = undefined
    if (!comment) return deletePost(post)
    if (option === 'deleteComment' || option === 'deleteReply') return deleteComment(post, comment)
    // Versions hang on the user's comment: reply 8 with `replyToId` 5 leads to 5, as does comment
    // 5 itself. Both `askReply` and `regenerate` end in `regenerate`.
    const commentId = isDollReply(comment) ? comment.replyToId : comment.id
    if (commentId) return option === 'history' ? history.load(post, commentId) : regenerate(post, commentId)
  }

  return proxyRefs({
    menu,
    history,
    isHistoryOpen,
    selecting,
    latest,
    toggleLike,
    openMenu,
    choose,
    pickVersion,
    closeMenu: () => (menu.value = undefined),
    closeHistory: () => (isHistoryOpen.value = false),
  })
}
