/*
 * Pins down which field decides the step: production before order, with the paid flag consulted
 * only when the status is not a known one.
 */
import { expect, test } from 'vitest'
import { resolveDollStatus } from './status'

test.each([
  [{}, 'draft'],
  [{ orderStatus: 'PAYING', isPaid: '1' }, 'draft'],
  [{ productionStatus: 'shipped', orderStatus: 'SUCCESS' }, 'shipped'],
  [{ productionStatus: '', dollStatus: 'ACCEPTED' }, 'accepted'],
  [{ orderStatus: 'PACKED', isPaid: 1 }, 'ordered'],
])('a design with %j is at the step %s', (fields, step) => {
  expect(resolveDollStatus({ id: 1, ...fields })).toBe(step)
})
