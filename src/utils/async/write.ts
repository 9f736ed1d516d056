import type { Id } from '@/api/call'
import { ApiError, isMissing } from '@/api/http'
import { askConfirm } from '@/shell/dialogs'
import { userStore } from '@/store/user'
import { t } from '@/texts'
import { isSettled } from '@/utils/app/failure'

interface Write<Args extends unknown[], Result> {
  send: (...args: Args) => Promise<Result>
  /** Reads what `send` would have made, as the reply would have named it; undefined when the service does not have it. */
  find: (...args: Args) => Promise<Result | undefined>
}

/** Pauses before each look, in ms: the connection may only just be coming back. */
const pauses = [0, 1500, 4000]
/** On a dead connection, every look would take its full timeout. */
const patienceMs = 20_000
const pause = (ms: number) => new Promise<undefined>(resolve => setTimeout(resolve, ms))

/**
 * Wraps a write that must not be carried out twice, such as a creation. When its reply is lost, the service is asked
 * whether it has the record, which then counts as the reply. As long as that is unknown, the write fails with
 * `isOutcomeUnknown`, and the next call looks again before it sends anything.
 */
export function sendOnce<Args extends unknown[], Result>({ send, find }: Write<Args, Result>) {
  /** The arguments of a write whose outcome is unknown. */
  let uncertain: Args | undefined

  async function lookAgain(args: Args): Promise<Result | undefined> {
    for (const ms of pauses) {
      if (ms) await pause(ms)
      try {
        const found = await find(...args)
        if (found !== undefined) return found
      } catch (error) {
        if (isSettled(error)) return // a declined login would be offered again
      }
    }
  }

  /** Whether to send although an earlier write may have gone through; its result if that is what was asked for. */
  async function settleEarlier(earlier: Args, args: Args): Promise<Result | undefined> {
    const found = await find(...earlier).then(
      result => ({ result }),
      () => undefined,
    )
    const isSame = JSON.stringify(earlier) === JSON.stringify(args)
    if (found?.result !== undefined && isSame) return found.result
    const mayRepeat = !found || found.result !== undefined
    if (!mayRepeat || (await askConfirm({ tone: 'warning', title: t('errors.sendAgain') }))) return undefined
    throw Object.assign(new ApiError(0, undefined, 'Not sent again'), { isSettled: true })
  }

  return async (...args: Args): Promise<Result> => {
    const earlier = uncertain && (await settleEarlier(uncertain, args))
    uncertain = undefined
    if (earlier !== undefined) return earlier
    try {
      return await send(...args)
    } catch (error) {
      if (!(error instanceof ApiError) || !error.isOutcomeUnknown) throw error
      const found = await Promise.race([lookAgain(args), pause(patienceMs)])
      if (found !== undefined) return found
      uncertain = args
      throw error
    }
  }
}

interface Creation<Args extends unknown[], Result, Entry> {
  send: (...args: Args) => Promise<Result>
  /** The records of this kind that the page has read before; undefined if it could not. By default they are read now. */
  known?: (...args: NoInfer<Args>) => readonly { id: Id }[] | null | undefined
  /** Reads those that the service has now. */
  list: (...args: NoInfer<Args>) => Promise<readonly Entry[]>
  /** Whether a new one can be the one that was sent. By default any can. */
  isAlike?: (entry: NoInfer<Entry>, draft: NoInfer<Args[0]>) => boolean
}

/** `sendOnce` for a new record: after a lost reply, one that is new in the list and alike is the one that was sent. */
export function createOnce<Args extends unknown[], Result, Entry extends { id: Id }>({
  send,
  known,
  list,
  isAlike = () => true,
}: Creation<Args, Result, Entry>) {
  let before: string[] | undefined
  return sendOnce<Args, Result | Entry>({
    async send(...args) {
      before = (await (known ?? list)(...args))?.map(({ id }) => String(id))
      return send(...args)
    },
    async find(...args) {
      const listed = await list(...args)
      if (!before) throw new Error('No earlier list tells which records are new')
      return listed.find(entry => !before!.includes(String(entry.id)) && isAlike(entry, args[0]))
    },
  })
}

/** Waits for a deletion. A record that is already gone, perhaps by an earlier try, counts as deleted. */
export async function ensureDeleted(deletion: Promise<unknown>): Promise<void> {
  try {
    await deletion
  } catch (error) {
    if (!isMissing(error)) throw error
  }
}

/** Runs writes one after the other. */
export function createWriteQueue() {
  let writes: Promise<unknown> = Promise.resolve()
  /** While the login has expired, a write may wait for a user who has gone on to another page: nothing waits for it. */
  const earlier = () => (userStore.state.isExpired ? Promise.resolve() : writes)
  return {
    /** The writes so far, as an object that changes with each new one. */
    latest: () => writes,
    /** Resolves when the writes so far have ended. */
    earlier,
    run<Result>(write: () => Promise<Result>): Promise<Result> {
      const result = earlier().then(write)
      writes = Promise.allSettled([writes, result]).then(() => {}) // without the results, which would pile up
      return result
    },
  }
}
