import { proxyRefs, ref } from 'vue'
import { api } from '@/api'
import type { CommentTarget } from '@/api/modules/comment'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { usePagedList } from '@/utils/async/paged-list'
import { shownReplies, toComment, toRootComment, type Comment, type RootComment } from './comment'

const floorPageSize = 20

/** The root comments of a target, their floors, and the count of both. */
export function useCommentList(target: () => CommentTarget) {
  /** Undefined until the first page has arrived. */
  const commentCount = ref<number>()
  let loadToken = 0

  const roots = usePagedList(
    async (page, limit) => {
      const token = ++loadToken
      const { data } = await api.comment.list({ ...target(), page, limit })
      if (token === loadToken) commentCount.value = Number(data.commentCount) || 0
      return { items: data.list.map(toRootComment), total: Number(data.total) || 0 }
    },
    { key: root => root.id, pageSize: 10 },
  )

  /** A refresh replaces the objects, so whoever waited for a response looks the root up again. */
  const findRoot = (rootId: string) => roots.items.find(({ id }) => id === rootId)
  const addToCount = (change: number) =>
    (commentCount.value = Math.max(0, (commentCount.value ?? 0) + change))

  const floorRequests = new WeakMap<RootComment, unknown>()

  /** Page 1 replaces what the floor holds. Only a floor's latest request counts. */
  async function loadFloorPage(root: RootComment, page: number) {
    const request = api.comment.replies({ rootId: root.id, page, limit: floorPageSize })
    floorRequests.set(root, request)
    root.replyLoading = true
    try {
      const { data } = await request
      if (floorRequests.get(root) !== request) return
      root.replies = [...(page > 1 ? root.replies : []), ...data.list.map(toComment)]
      root.replyPage = page
      root.replyCount = Number(data.total) || shownReplies(root).length
    } catch (error) {
      if (floorRequests.get(root) !== request) return
      showFailure(error, t('common.loadFailed'))
    }
    root.replyLoading = false
  }

  async function removeReply(root: RootComment, { id }: Comment) {
    root.replies = root.replies.filter(reply => reply.id !== id)
    root.sentReplies = root.sentReplies.filter(reply => reply.id !== id)
    root.replyCount = Math.max(0, root.replyCount - 1)
    root.replyPage = 0
    addToCount(-1)
    await loadFloorPage(root, 1)
  }

  async function removeRoot(root: RootComment) {
    roots.remove(root)
    addToCount(-1 - root.replyCount)
    await roots.refresh()
  }

  return proxyRefs({
    roots,
    commentCount,
    /** Reads what was written last: the first root comments, or the end of a floor. */
    async fetchNewest(rootId?: string) {
      if (!rootId) return (await api.comment.list({ ...target(), page: 1, limit: 10 })).data.list
      const page = Math.floor((findRoot(rootId)?.replyCount ?? 0) / floorPageSize) + 1
      return (await api.comment.replies({ rootId, page, limit: floorPageSize })).data.list
    },
    clear() {
      loadToken++
      commentCount.value = undefined
      roots.clear()
    },
    async loadReplies(root: RootComment) {
      if (!root.replyLoading) await loadFloorPage(root, root.replyPage + 1)
    },
    addReply(rootId: string, reply: Comment) {
      const root = findRoot(rootId)
      if (!root) return void roots.refresh()
      if (shownReplies(root).some(({ id }) => id === reply.id)) return
      root.sentReplies.push(reply)
      root.replyCount++
      addToCount(1)
    },
    /** For a comment that the service has deleted. */
    remove(rootId: string, comment: Comment) {
      const root = findRoot(rootId)
      if (root) void (comment.id === rootId ? removeRoot(root) : removeReply(root, comment))
    },
  })
}
