import { expect, test } from 'vitest'
import { ApiError } from '@/api/errors'
import { percentLeft } from '@/features/conversation/quota'
import { isPictureShortage, shortageOf, timeToMidnight } from './allowance'

test.each([
  [300, 0, 100],
  [300, 239, 21],
  [300, 240, 20],
  [300, 299, 1],
  [300, 300, 0],
  [300, 900, 0],
  [300, -5, 100],
  [1000, 930, 7],
  [0, 50, 100],
  [null, undefined, 100],
])('of %s characters %s are used: %s %% are left', (dailyChatCharLimit, dailyChatCharUsed, left) => {
  expect(percentLeft({ dailyChatCharLimit, dailyChatCharUsed })).toBe(left)
})

test.each([
  ['23:59:30', { h: 0, m: 1 }],
  ['22:30:01', { h: 1, m: 30 }],
  ['00:00:00', { h: 24, m: 0 }],
])('at %s the time to midnight is %j', (time, left) => {
  expect(timeToMidnight(new Date(`2025-03-07T${time}`))).toEqual(left)
})

test.each([
  [55001, '', 'TILE_REQUIRED', false],
  [55002, '', 'TILE_EMPTY', false],
  [500, '今日畅聊额度已用完', 'QUOTA_LIMIT', false],
  [500, 'Daily LIMIT reached', 'QUOTA_LIMIT', false],
  [500, '今日图片次数已达上限', 'QUOTA_LIMIT', true],
  [500, '图片太大', undefined, false],
  [54005, '会话已失效', undefined, false],
])('the error %s "%s" is the shortage %s, of pictures: %s', (code, msg, shortage, ofPictures) => {
  const error = new ApiError(200, { code, msg, data: null }, msg)
  expect([shortageOf(error), isPictureShortage(error)]).toEqual([shortage, ofPictures])
})
