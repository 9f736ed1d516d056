import type { StoryListEntry } from '@/api/modules/story'
import type { CommentCounts, WorldDollCard } from '@/api/modules/varIvazu'
import { estimateLines } from '@/components/ui/card-wall'
import { resolveDisplayNickname } from '@/features/account/nickname'
import { t } from '@/texts'
import { parseTime } from '@/utils/format/time'

/** A doll or a story, as its card shows it. */
export interface WorldFeedItem {
  type: 'agent' | 'story'
  key: string
  id: string
  /** The feed time in ms; 0 when unknown. */
  at: number
  title: string
  description: string
  /** Object paths. */
  cover: string
  avatar: string
  author: string
  /** A doll's owner. */
  userId: string
  comments: number
  /** A doll's adoptions or a story's plays. */
  uses: number
}

const toCount = (value: unknown) =>
  Number.isFinite(Number(value)) ? Math.max(0, Math.floor(Number(value))) : 0

const commentsOf = (card: CommentCounts) =>
  toCount(card.commentCount ?? card.commentCnt ?? card.commentTotal ?? card.stats?.commentCount)

export const dollItem = (card: WorldDollCard): WorldFeedItem => ({
  type: 'agent',
  key: `a${card.agentId}`,
  id: String(card.agentId ?? ''),
  at: parseTime(card.createdAt) ?? 0,
  title: card.agentName ?? '',
  description: card.systemPrompt ?? '',
  cover: card.agentLogo ?? '',
  avatar: card.avatar ?? '',
  author: resolveDisplayNickname(card, t('subscription.unnamedMother')),
  userId: String(card.userId ?? ''),
  comments: commentsOf(card),
  uses: toCount(card.adoptCnt ?? card.adoptedCnt ?? card.carrierCnt ?? card.citedCnt),
})

export const storyItem = (story: StoryListEntry): WorldFeedItem => ({
  type: 'story',
  key: `s${story.id}`,
  id: String(story.id ?? ''),
  at: parseTime(story.updateDate) ?? 0,
  title: story.title || t('story.untitled'),
  description: story.subtitle ?? '',
  cover: story.coverUrl ?? '',
  avatar: story.authorAvatar || story.authorAvatarUrl || '',
  author: story.authorName ?? '',
  userId: '',
  comments: commentsOf(story),
  uses: toCount(story.playCount),
})

/** Newest first; at equal times the order stays, dolls before stories. */
export const mergeByTime = (dolls: WorldFeedItem[], stories: WorldFeedItem[]) =>
  [...dolls, ...stories].sort((a, b) => b.at - a.at)

/** Only the title varies: the cover is 3:4 and the description always takes two lines. */
export const estimateCardRpx = ({ title }: Pick<WorldFeedItem, 'title'>) =>
  1844 / 3 + 40 * estimateLines(title, 9) + 22
