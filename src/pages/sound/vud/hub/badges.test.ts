import { expect, test } from 'vitest'
import { t } from '@/texts'
import { slotBadge, songBadge } from './badges'

test.each([
  [{ auditStatus: 'pending', mixSlot: 1 }, 'sound.auditPending', 'accent'],
  [{ auditStatus: 'rejected', auditReason: ' ', voiceStatus: 1 }, 'sound.auditRejected', 'bad'],
  [{ auditStatus: 'rejected', auditReason: ' 噪音 ' }, 'sound.auditRejectedWithReason', 'bad'],
  [{ auditStatus: 'passed', mixSlot: '1', voiceStatus: 2 }, 'sound.mixSuccess', 'ok'],
  [{}, 'sound.noFileUploaded', 'plain'],
  [{ voiceStatus: 7 }, 'sound.noFileUploaded', 'gold'],
])('the slot %j has the badge %s', (slot, key, tone) => {
  expect(slotBadge({ id: 1, ...slot })).toEqual({ text: t(key, { reason: '噪音' }), tone })
})

test('a song can be fused unless it is fused or fusing', () => {
  const canFuse = [0, 1, '2', 3, 7, null].map(isFusion => songBadge({ id: 1, isFusion }).canFuse)
  expect(canFuse).toEqual([true, false, false, true, true, true])
})
