import { api } from '@/api'
import type { Id } from '@/api/call'
import type { StoryListEntry } from '@/api/modules/story'
import { readList } from '@/utils/format/values'

/** The user's latest stories, in every status. */
export async function fetchOwnStories(): Promise<StoryListEntry[]> {
  const reply = await api.story.mine({ page: 1, limit: 50 })
  return (Array.isArray(reply) ? (reply as StoryListEntry[]) : readList(reply?.list)).filter(Boolean)
}

/** A reply without the content is a failure, not an empty story. */
export async function fetchOwnStory(id: Id) {
  const { content, ...story } = (await api.story.detail(id)) ?? {}
  if (!content) throw new Error('The story came without its content')
  return { ...story, content }
}
