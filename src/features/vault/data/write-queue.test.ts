/*
 * Checks the order in which the shared queue lets writes and reads run. Gates that the tests open
 * by hand hold a write or a response back, so the overlaps happen at fixed points without timers.
 */
import { expect, test } from 'vitest'
import { queueWrite, readAfterWrites } from './write-queue'

function gate() {
  let open = () => {}
  return { opened: new Promise<void>(resolve => (open = resolve)), open }
}

test('writes run in order, also after a failure, and a read waits for them', async () => {
  const log: string[] = []
  const { opened, open } = gate()
  const refused = queueWrite(async () => {
    await opened
    log.push('first')
    throw new Error('refused')
  })
  void queueWrite(async () => log.push('second'))
  const read = readAfterWrites(async () => [...log])
  open()
  await expect(refused).rejects.toThrow('refused')
  expect(await read).toEqual(['first', 'second'])
})

test('a response that is older than a write is dropped', async () => {
  let stored = 'old'
  const [requested, response] = [gate(), gate()]
  const read = readAfterWrites(async () => {
    const value = stored
    requested.open()
    await response.opened
    return value
  })
  await requested.opened
  await queueWrite(async () => (stored = 'new'))
  // The gate stays open, so the repeated read passes it at once and gets 'new'.
  response.open()
  expect(await read).toBe('new')
})
