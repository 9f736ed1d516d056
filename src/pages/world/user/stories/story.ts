import type { StoryListEntry } from '@/api/modules/story'
import { formatRelativeTime } from '@/utils/format/relative-time'

export const storyStatus = ({ status }: StoryListEntry) =>
  status === 'published' || status === 'pending' || status === 'rejected' ? status : 'draft'

/** How long ago the story was edited, or the date from a week on; empty when that is not known. */
export function storyEditedTime(story: Omit<StoryListEntry, 'id'>, now = Date.now()): string {
  const text = String(story.updateDate || story.updatedAt || story.updateTime || '').trim()
  return (
    formatRelativeTime(text, now) || (/^(\d{4})[-/]?(\d\d)[-/]?(\d\d)/.exec(text)?.slice(1).join('-') ?? '')
  )
}
