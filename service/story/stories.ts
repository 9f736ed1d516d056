import type { PanelAsset, StoryListEntry, StoryScript } from '../../src/api/modules/story'
import { hoursAgo } from '../dates'
import { sampleFriendId, sampleUserId, slice, type UserScope } from '../state'
import { templateScripts } from './templates'

export interface Story extends StoryListEntry {
  id: number
  authorUserId: number
  engine: string
  content: StoryScript
  assets: PanelAsset[]
}

type Sample = Omit<Story, 'engine' | 'content' | 'assets'> & { template: keyof typeof templateScripts }

/** A sample without a title and a subtitle of its own has its template's. */
function sampleStory({ template, ...sample }: Sample): Story {
  const script = structuredClone(templateScripts[template])
  const entry = { title: script.title, subtitle: script.subtitle, ...sample }
  return {
    ...entry,
    engine: 'chapter-beat',
    content: {
      ...script,
      title: entry.title ?? '',
      subtitle: entry.subtitle ?? '',
      cover: entry.coverUrl ?? '',
    },
    assets: [],
  }
}

const samples = (): Sample[] => [
  {
    id: 5001,
    template: 'cinema',
    authorUserId: sampleUserId,
    title: '雪夜的借书卡',
    subtitle: '闭馆之后，还有一本书没有归还',
    status: 'draft',
    coverUrl: 'photos/snow.svg',
    updateDate: hoursAgo(3),
  },
  {
    id: 5006,
    template: 'changan',
    authorUserId: 1004,
    status: 'published',
    coverUrl: 'photos/lane.svg',
    playCount: 1280,
    updateDate: hoursAgo(12),
  },
  {
    id: 5002,
    template: 'cafe',
    authorUserId: sampleUserId,
    title: '最后一块蛋糕',
    subtitle: '四只娃，一块蛋糕，谁在说谎？',
    status: 'pending',
    coverUrl: 'photos/cake.svg',
    updateDate: hoursAgo(30),
  },
  {
    id: 5007,
    template: 'airport',
    authorUserId: 1003,
    status: 'published',
    coverUrl: 'photos/snow.svg',
    playCount: 342,
    updateDate: hoursAgo(60),
  },
  {
    id: 5003,
    template: 'lighthouse',
    authorUserId: sampleUserId,
    title: '',
    status: 'rejected',
    auditReason: '缺少标题和封面',
    updateDate: hoursAgo(100),
  },
  {
    id: 5004,
    template: 'cafe',
    authorUserId: sampleUserId,
    title: '巷口的灯',
    subtitle: '跟着一只提灯的猫，走完回家的路',
    status: 'published',
    version: 2,
    coverUrl: 'photos/lane.svg',
    playCount: 214,
    updateDate: hoursAgo(400),
  },
  {
    id: 5005,
    template: 'cafe',
    authorUserId: sampleFriendId,
    status: 'published',
    coverUrl: 'photos/coat.svg',
    playCount: 96,
    updateDate: hoursAgo(700),
  },
]

/** The stories of all users, the latest edit first. */
export const allStories = slice(() => samples().map(sampleStory))

const idsOf = slice(() => ({ last: 5100 }))

export const newStoryId = (scope: Pick<UserScope, 'state'>) => ++idsOf(scope).last
