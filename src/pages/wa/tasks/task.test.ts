/*
 * Checks the button text, the repeat counter and the permission to submit together for each state
 * of a task, against the loaded Chinese texts.
 */
import { beforeAll, expect, test } from 'vitest'
import type { TileTask } from '@/api/modules/wa'
import { loadTexts } from '@/texts'
import { canSubmit, repeatText, taskActionText } from './task'

beforeAll(() => loadTexts('zh-CN'))

// The second row has no counts and still reads 0/1, from the defaults. The fourth shows that
// expiry outranks a rejection that could otherwise be submitted again.
test.each<[Partial<TileTask>, string, string, boolean]>([
  [{}, '去完成', '', true],
  [{ repeatCycle: 'DAY' }, '去完成', '今日 0/1', true],
  [{ submissionStatus: 'REJECTED' }, '重新提交', '', true],
  [{ submissionStatus: 'REJECTED', expired: true }, '已结束', '', false],
  [{ submissionStatus: 'PENDING' }, '审核中', '', false],
  [{ submissionStatus: 'APPROVED', repeatCycle: 'ONCE' }, '已领取', '', false],
  [
    { submissionStatus: 'APPROVED', repeatCycle: 'WEEKLY', periodDone: 2, periodLimit: 2 },
    '本轮已完成',
    '本周 2/2',
    false,
  ],
])('a task with %j reads %s', (fields, ...expected) => {
  const task = { id: 1, title: '', ...fields }
  expect([taskActionText(task), repeatText(task), canSubmit(task)]).toEqual(expected)
})
