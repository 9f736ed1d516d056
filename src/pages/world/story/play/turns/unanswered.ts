import { writing } from '@/api/call'
import { readStorage, removeStorage, writeStorage } from '@/platform/storage'
import { userStore } from '@/store/user'
import type { Play } from '../play'
import { lastNarrationOf } from '../text/messages'

/** The user's turn, shown at its place among the messages before the service has it. */
export interface PendingTurn {
  content: string
  index: number
  undelivered?: boolean
}

interface Request {
  turn?: PendingTurn
  time: number
  lastNarration: string
  /** The user has been told, and waits no longer. */
  hasFailed?: boolean
}

/** The last request for a narration while it has no answer. On the device, as the user may leave the page or the app. */
export function createUnanswered(play: Play) {
  const key = () => `storyTurn:${userStore.storageId('')}:${play.playId}`
  const read = () => readStorage<Request>(key())
  /** Whether the service may still be writing what follows the messages that are shown. */
  function isBeingWritten(): boolean {
    const request = read()
    return (
      !!request &&
      request.lastNarration === lastNarrationOf(play.messages) &&
      Date.now() < request.time + writing.timeout
    )
  }

  return {
    read,
    keep: (turn?: PendingTurn) =>
      writeStorage(key(), { turn, time: Date.now(), lastNarration: lastNarrationOf(play.messages) }),
    forget: () => removeStorage(key()),
    isBeingWritten,
    /** Whether the user waits for the answer. */
    isAwaited: () => isBeingWritten() && !read()!.hasFailed,
    /** The service may have the request all the same, so the next one still asks for it first. */
    noteFailure() {
      const request = read()
      if (request) writeStorage(key(), { ...request, hasFailed: true })
    },
  }
}
