/*
 * Checks which of a record's three status fields decides the badge. The number 0 is passed over,
 * while the string '0' counts.
 */
import { effectScope } from 'vue'
import { expect, test } from 'vitest'
import { createLive2d } from './live2d'

test.each([
  [{ live2dAuditStatus: 0, live2dStatus: false, live2dAssetStatus: 'Approved' }, 'statusApproved'],
  [{ live2dAuditStatus: 0 }, 'statusDraft'],
  [{ live2dAuditStatus: '0', live2dStatus: 'approved' }, 'statusDisabled'],
])('the review of %j shows as %s', (record, text) => {
  // `createLive2d` stores the current effect scope, so it has to run inside one.
  const live2d = effectScope().run(() => createLive2d('1'))!
  live2d.load(record)
  expect(live2d.badge.text).toBe(`roleConfig.live2d.${text}`)
})
