import type { StoryPlaySummary } from '../../src/api/modules/story'
import { dateTimeAgo } from '../dates'
import { sampleUserId, userSlice } from '../state'

const samplePlays = (): StoryPlaySummary[] => [
  {
    ...{
      playId: 6001,
      storyId: 5005,
      title: '旧大衣的口袋',
      authorName: '阿迟',
      coverUrl: 'photos/coat.svg',
    },
    ...{ status: 'playing', chapterNo: 2, chapterCount: 5, percent: 35, updateDate: dateTimeAgo(5) },
    lastMessage: '车票背面写着一行小字：\n如果你看到这里，就替我坐到终点。',
  },
  {
    ...{ playId: 6002, storyId: 5004, title: '巷口的灯', authorName: '栗子', coverUrl: 'photos/lane.svg' },
    ...{ status: 'playing', chapterNo: 1, chapterCount: 3, percent: 10, updateDate: dateTimeAgo(30) },
  },
  {
    ...{ playId: 6003, storyId: 5004, title: '巷口的灯', authorName: '栗子', coverUrl: 'photos/lane.svg' },
    ...{ status: 'finished', chapterNo: 3, chapterCount: 3, percent: 100, updateDate: dateTimeAgo(200) },
  },
]

/** The latest first. */
export const storyPlaysOf = userSlice(user => ({ plays: user.id === sampleUserId ? samplePlays() : [] }))
