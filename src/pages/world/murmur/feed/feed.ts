import { onScopeDispose } from 'vue'
import { api } from '@/api'
import type { MurmurPost } from '@/api/modules/murmur'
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

  const isHeld = ({ id }: MurmurPost) => posts.items.some(post => post.id === id)

  /** New posts go in front and known ones are replaced in place; further pages stay. */
  function merge(received: MurmurPost[]) {
    // Unknown posts after the last known one are old: they moved up after a deletion and come with the next page.
    const end = received.findLastIndex(isHeld) + 1 || received.length
    const added = received.slice(0, end).filter(post => !isHeld(post))
    posts.items = [...added, ...posts.items.map(post => received.find(({ id }) => id === post.id) ?? post)]
  }

  async function refreshSilently() {
    if (!posts.loaded) return // the feed was switched off
    const heldBefore = new Set(posts.items.map(({ id }) => id))
    const response = await fetchPage(1).catch(() => undefined)
    // A post that was deleted during the request must not come back.
    if (response && posts.loaded)
      merge(response.items.filter(post => isHeld(post) || !heldBefore.has(post.id)))
  }

  return { posts, merge, expectReply: () => void timers.push(setTimeout(refreshSilently, replyDelay)) }
}
