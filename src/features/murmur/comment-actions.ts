import { proxyRefs, ref, shallowRef } from 'vue'
import { api } from '@/api'
import type { Id } from '@/api/call'
import type { RegenVersion } from '@/api/modules/appChat'
import type { MurmurComment, MurmurPost } from '@/api/modules/murmur'
import { askConfirm } from '@/shell/dialogs'
import { withLoading } from '@/shell/loading'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { exclusive } from '@/utils/async/exclusive'
import { useLoader } from '@/utils/async/loader'
import type { PagedListState } from '@/utils/async/paged-list'
import { isDollReply, menuOptions, removeComment, setActiveReply, type MenuOption } from './post'

/** In client coordinates. */
export interface Point {
  x: number
  y: number
}

interface ReplyHistory {
  post: MurmurPost
  commentId: Id
  versions: (RegenVersion & { id: Id })[]
}

export type MurmurCommentActions = ReturnType<typeof useMurmurCommentActions>

/** Liking, and what a long press on a post or comment offers. `MurmurActionLayers` shows the menu and the history. */
export function useMurmurCommentActions(posts: PagedListState<MurmurPost>, afterGenerate?: () => void) {
  const menu = shallowRef<{
    point: Point
    options: MenuOption[]
    post: MurmurPost
    comment?: MurmurComment
  }>()
  const isHistoryOpen = ref(false)
  const selecting = ref(false)
  const liking = new Set<Id>()

  /** The list may have been reloaded during a request. */
  const latest = (post: MurmurPost) => posts.items.find(({ id }) => id === post.id) ?? post

  async function toggleLike(post: MurmurPost) {
    if (liking.has(post.id)) return
    liking.add(post.id)
    try {
      const { data } = await api.murmur.like(post.id)
      Object.assign(latest(post), { liked: !!data?.liked, likeCount: data?.likeCount ?? post.likeCount })
    } catch {
      // The heart stays as it was.
    } finally {
      liking.delete(post.id)
    }
  }

  async function confirmDeletion(content: string, remove: () => Promise<void>) {
    if (!(await askConfirm({ title: t('common.tips'), content, tone: 'danger' }))) return
    try {
      await remove()
      showToast(t('murmur.deleteSuccess'))
    } catch (error) {
      showFailure(error, t('murmur.deleteFailed'))
    }
  }

  const deletePost = (post: MurmurPost) =>
    confirmDeletion(t('murmur.confirmDeletePost'), async () => {
      await api.murmur.deletePost(post.id)
      posts.remove(post)
    })

  const deleteComment = (post: MurmurPost, comment: MurmurComment) =>
    confirmDeletion(
      t(isDollReply(comment) ? 'murmur.confirmDeleteReply' : 'murmur.confirmDeleteComment'),
      async () => {
        await api.murmur.deleteComment(comment.id)
        removeComment(latest(post), comment)
      },
    )

  async function regenerate(post: MurmurPost, commentId: Id) {
    try {
      const { data } = await withLoading(t('murmur.regenerating'), api.murmur.regenerateReply(commentId))
      if (data?.id) setActiveReply(latest(post), commentId, data, true)
      showToast(t(data?.id ? 'murmur.regenerateSuccess' : 'murmur.regenerateFailed'))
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
      return { post, commentId, versions: versions.reverse() }
    },
    {
      onData({ versions }) {
        isHistoryOpen.value = versions.length > 0
        if (!versions.length) showToast(t('murmur.selectHistoryEmpty'))
      },
      onError: error => showFailure(error, t('murmur.selectHistoryEmpty')),
    },
  )

  const pickVersion = exclusive(selecting, async (picked: RegenVersion) => {
    const { post, commentId, versions } = history.data!
    const version = versions.find(other => other === picked)
    if (!version || version.current) return
    try {
      const { data } = await api.murmur.selectReply(version.id)
      isHistoryOpen.value = false
      if (!data?.id) return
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
    menu.value = undefined
    if (!comment) return deletePost(post)
    if (option === 'deleteComment' || option === 'deleteReply') return deleteComment(post, comment)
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
