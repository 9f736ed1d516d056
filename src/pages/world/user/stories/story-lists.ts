import { api } from '@/api'
import type { StoryListEntry } from '@/api/modules/story'
import { usePagedList } from '@/utils/async/paged-list'

const key = ({ id }: StoryListEntry) => String(id)

/** The signed-in user's latest 50 stories, in every status. */
export const useOwnStories = () =>
  usePagedList(async () => ({ items: (await api.story.mine({ page: 1, limit: 50 })).list, hasMore: false }), {
    key,
  })

export const usePublicStories = (authorUserId: string) =>
  usePagedList(
    async (page, limit) => {
      const { list } = await api.story.feed({ scope: 'discover', authorUserId, page, limit })
      return { items: list.filter(({ id }) => id), hasMore: list.length >= limit }
    },
    { key },
  )
