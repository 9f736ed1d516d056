import type { PanelAsset, StoryListEntry, StoryScript } from '../../src/api/modules/story'
import { hoursAgo } from '../dates'
import type { Stored } from '../language'
import { sampleFriendId, sampleUserId, slice, type UserScope } from '../state'
import { templateScripts } from './templates'

export interface Story extends Stored<StoryListEntry, 'auditReason'> {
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
    title: '红星影院的午夜场',
    subtitle: '拆除前的最后一周，放映机自己转了起来',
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
    title: '营业至周日',
    subtitle: '咖啡馆关门之前，去问问是谁一直替你付账',
    status: 'pending',
    coverUrl: 'photos/cake.svg',
    updateDate: hoursAgo(30),
  },
  {
    id: 5007,
    template: 'airport',
    authorUserId: 1003,
    status: 'published',
    coverUrl: 'photos/airport.svg',
    playCount: 342,
    updateDate: hoursAgo(60),
  },
  {
    id: 5003,
    template: 'lighthouse',
    authorUserId: sampleUserId,
    title: '',
    status: 'rejected',
    auditReason: { zh: '缺少标题和封面', en: 'No title and no background photo' },
    updateDate: hoursAgo(100),
  },
  {
    id: 5004,
    template: 'changan',
    authorUserId: sampleUserId,
    title: '师父的兔子灯',
    subtitle: '上元夜只剩最后一盏灯，偏偏有人来借',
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
    coverUrl: 'photos/cafe.svg',
    playCount: 96,
    updateDate: hoursAgo(700),
  },
]

/** The stories of all users, the latest edit first. */
export const allStories = slice(() => samples().map(sampleStory))

const idsOf = slice(() => ({ last: 5100 }))

export const newStoryId = (scope: Pick<UserScope, 'state'>) => ++idsOf(scope).last
