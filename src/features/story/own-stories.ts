import { api } from '@/api'
import type { Id } from '@/api/call'
import type { StoryListEntry } from '@/api/modules/story'
import { ensureDone } from '@/utils/async/write'

/** The user's latest stories, in every status. */
export const fetchOwnStories = async (): Promise<StoryListEntry[]> =>
  (await api.story.mine({ page: 1, limit: 50 })).list

/** A reply without the content is a failure, not an empty story. */
export async function fetchOwnStory(id: Id) {
  const { content, ...story } = (await api.story.detail(id)) ?? {}
  if (!content) throw new Error('The story came without its content')
  return { ...story, content }
}

/** Submits a story for its review. */
export const publishStory = (id: Id) =>
  ensureDone(api.story.publish(id), async () => (await fetchOwnStory(id)).status === 'pending')
