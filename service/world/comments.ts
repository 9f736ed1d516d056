import type { Id } from '../../src/api/call'
import type { CommentAccess, CommentTarget } from '../../src/api/modules/comment'
import { identityOf } from '../account/identity'
import { sampleFriendId, sampleUserId, slice, userSlice, type State, type UserScope } from '../state'
import { portraitPath } from './portrait'

export interface Comment extends CommentTarget {
  id: number
  /** Both absent on a root comment. */
  rootId?: number
  replyTo?: { id: number; nickname: string }
  author: { id: number; nickname: string; avatar?: string; member?: boolean }
  content: string
  createdAt: number
  reportedBy: number[]
}

const authors = {
  栗子: { id: sampleUserId },
  阿迟: { id: sampleFriendId, avatar: 'dolls/songyan-avatar.svg', member: true },
  小满: { id: 1003, avatar: portraitPath(100, 'avatar') },
  Mori: { id: 1004, avatar: portraitPath(107, 'avatar'), member: true },
  青柠: { id: 1005, avatar: portraitPath(114, 'avatar') },
}

export type SampleLine = [author: keyof typeof authors, content: string]

/**
 * Adds root comments to a target, the oldest first. The lines after a floor's first are its replies, each to the
 * line before it.
 */
export function addFloors(
  store: { comments: Comment[]; lastId: number },
  target: CommentTarget,
  floors: SampleLine[][],
) {
  floors.forEach((lines, floor) => {
    const rootId = store.lastId + 1
    const hoursAgo = (floors.length - floor) ** 2
    lines.forEach(([nickname, content], index) => {
      const id = ++store.lastId
      store.comments.push({
        ...target,
        ...(index > 0 && { rootId, replyTo: { id: id - 1, nickname: lines[index - 1][0] } }),
        id,
        author: { ...authors[nickname], nickname },
        content,
        createdAt: Date.now() - (hoursAgo * 60 - index * 2) * 60_000,
        reportedBy: [],
      })
    })
  })
}

const sampleFloors: SampleLine[][] = [
  [['青柠', '第一眼就被这双眼睛抓住了。']],
  [['Mori', '已经接回家啦，当晚就陪我聊到两点。']],
  [
    ['小满', '请问这身衣服是哪家的？'],
    ['栗子', '自己缝的，领口改了三次。'],
  ],
  [['阿迟', '声音比想象中温柔好多。']],
  [['青柠', '蹲一个冬装版本。']],
  [['Mori', '人设写得真细，连怕打雷都记得。']],
  [['小满', '带去娃展了，好多人问。']],
  [['栗子', '谢谢大家喜欢 TA，会继续补设定的。']],
  [['阿迟', '昨天加班到很晚，TA 说给我留了灯。\n有被安慰到。']],
  [['青柠', '适合第一次养娃的人吗？']],
  [
    ['Mori', '有人知道 TA 为什么只在凌晨说话吗？'],
    ['阿迟', '多聊几天，TA 会自己告诉你的。'],
    ['Mori', '那我再等等。'],
    ['栗子', '提示：问问巷口那盏路灯。'],
    ['小满', '问完回来了，现在有点想哭。'],
  ],
  [['小满', '今天也来看 TA 一眼。']],
]

/** All comments, the oldest first. */
export const commentsOf = slice(() => {
  const store = { comments: [] as Comment[], lastId: 7000 }
  addFloors(store, { targetType: 'AGENT', targetId: '2002' }, sampleFloors)
  // Every third doll of the world gets some of the lines that fit any doll.
  for (let id = 3101; id <= 3160; id += 3)
    addFloors(store, { targetType: 'AGENT', targetId: String(id) }, sampleFloors.slice(0, 1 + (id % 7)))
  return store
})

/** The comments on one doll, story, plan or item. */
export const commentsOn = (scope: { state: State }, targetType: CommentTarget['targetType'], targetId: Id) =>
  commentsOf(scope).comments.filter(
    comment => comment.targetType === targetType && comment.targetId === String(targetId),
  )

/** Whether the user sees comments at all. */
export const commentVisibilityOf = userSlice(() => ({ visible: true }))

/** Writing needs a verified identity. */
export function commentAccessOf(scope: UserScope): CommentAccess {
  const { visible } = commentVisibilityOf(scope)
  const blockReason = identityOf(scope).person ? '' : 'REAL_NAME'
  return { visible, blockReason, canComment: visible && !blockReason }
}
