import { isSettled } from '@/api/errors'

/**
 * Waits for a write that the service refuses to repeat. If it fails, `isDone` tells whether the service has carried it
 * out all the same: now, or on an earlier try whose reply was lost.
 */
export async function ensureDone(write: Promise<unknown>, isDone: () => Promise<boolean>): Promise<void> {
  try {
    await write
  } catch (error) {
    if (isSettled(error) || !(await isDone().catch(() => false))) throw error
  }
}
