import { createWriteQueue } from '@/utils/async/write'

/**
 * Saving replaces a whole record, so a record that was read while a change was under way would undo that change.
 * The queue is shared by all vault pages, because a page can be left before its change is saved.
 */
const queue = createWriteQueue()

/** Runs `write` once all earlier ones have ended. */
export const queueWrite = queue.run

/** Waits for the queued writes, and reads again if another one began meanwhile. */
export async function readAfterWrites<Data>(read: () => Promise<Data>): Promise<Data> {
  const awaited = queue.latest()
  await queue.earlier()
  const data = await read()
  return awaited === queue.latest() ? data : readAfterWrites(read)
}
