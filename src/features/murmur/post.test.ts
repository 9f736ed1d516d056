/*
 * Takes one post through adding, switching and deleting replies. Each step builds on the one
 * before, as the helpers change `post` and `own` in place.
 */
import { expect, test } from 'vitest'
import type { MurmurComment } from '@/api/modules/murmur'
import { menuOptions, removeComment, setActiveReply } from './post'

const reply = (id: number): MurmurComment => ({ id, fromType: 2, replyToId: 1 })

test('the menus follow the versions of a reply as they are added and deleted', () => {
  const own: MurmurComment = { id: 1, fromType: 1, replyHistoryCount: 1 }
  const post = { id: 9, comments: [own, reply(2), { id: 3, fromType: 1 }], commentCount: 3 }
  const ids = () => post.comments.map(({ id }) => id)
  expect(menuOptions(post, own)).toEqual(['deleteComment'])
  expect(menuOptions(post, reply(2))).toEqual(['regenerate', 'deleteReply'])
  expect(menuOptions(post, post.comments[2])).toEqual(['deleteComment', 'askReply'])

  // Reply 4 replaces 2 and raises the count to 2; bringing 2 back replaces 4 and leaves the count.
  setActiveReply(post, 1, reply(4), true)
  setActiveReply(post, 1, reply(2), false)
  expect([ids(), own.replyHistoryCount]).toEqual([[1, 2, 3], 2])
  expect(menuOptions(post, reply(2))).toEqual(['regenerate', 'history', 'deleteReply'])

  removeComment(post, reply(2))
  expect([ids(), own.replyHistoryCount]).toEqual([[1, 3], 1])
  expect(menuOptions(post, own)).toEqual(['deleteComment', 'askReply', 'history'])

  // Reply 4 goes along with the comment it answers, so only comment 3 remains.
  setActiveReply(post, 1, reply(4), false)
  removeComment(post, own)
  expect([ids(), post.commentCount]).toEqual([[3], 1])
})
