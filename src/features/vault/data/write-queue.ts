/**
 * Saving replaces a whole record, so a record that was read while a change was under way would undo that change.
 * The queue is shared by all vault pages, because a page can be left before its change is saved.
 */
let lastWrite: Promise<unknown> = Promise.resolve()

/** Runs `write` once all earlier ones have ended. */
export function queueWrite<Result>(write: () => Promise<Result>): Promise<Result> {
  const result = lastWrite.then(write)
  lastWrite = result.catch(() => {})
  return result
}

/** Waits for the queued writes, and reads again if another one began meanwhile. */
export async function readAfterWrites<Data>(read: () => Promise<Data>): Promise<Data> {
  const awaited = lastWrite
  await awaited
  const data = await read()
  return awaited === lastWrite ? data : readAfterWrites(read)
}
