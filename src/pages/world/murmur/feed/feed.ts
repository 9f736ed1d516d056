import { onScopeDispose } from 'vue'
import { api } from '@/api'
import { emitAppEvent } from '@/shell/events'
import { userStore } from '@/store/user'
import { toListPage, usePagedList } from '@/utils/async/paged-list'

const pageSize = 10
/** The time that a doll gets to answer a comment. */
const replyDelay = 12_000

export type Feed = ReturnType<typeof createFeed>

export async function fetchPage(page: number) {
  const data = userStore.isLoggedIn() ? (await api.murmur.feed({ page, limit: pageSize })).data : null
  return toListPage(data)
}

export function createFeed() {
  const posts = usePagedList(
    async page => {
      const response = await fetchPage(page)
      if (page === 1) emitAppEvent('MURMUR_READ')
      return response
    },
    { key: post => post.id, pageSize },
  )
  const timers: ReturnType<typeof setTimeout>[] = []
  onScopeDispose(() => timers.forEach(clearTimeout))

  return { posts, expectReply: () => void timers.push(setTimeout(posts.update, replyDelay)) }
}
