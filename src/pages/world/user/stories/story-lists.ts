import { api } from '@/api'
import type { StoryListEntry, StoryListPage } from '@/api/modules/story'
import { usePagedList } from '@/utils/async/paged-list'

const key = ({ id }: StoryListEntry) => String(id)
const rowsOf = (page: StoryListPage | null) => page?.list ?? page?.records ?? []

/** The signed-in user's latest 50 stories, in every status. */
export const useOwnStories = () =>
  usePagedList(
    async () => ({ items: rowsOf(await api.story.mine({ page: 1, limit: 50 })), hasMore: false }),
    { key },
  )

export const usePublicStories = (authorUserId: string) =>
  usePagedList(
    async (page, limit) => {
      const rows = rowsOf(await api.story.feed({ scope: 'discover', authorUserId, page, limit }))
      return { items: rows.filter(({ id }) => id), hasMore: rows.length >= limit }
    },
    { key },
  )
