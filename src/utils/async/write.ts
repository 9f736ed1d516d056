import type { Id } from '@/api/call'
import {
  ApiError,
  isMissing,
  isOutcomeUnknown,
  isRefusal,
  isSettled,
  settled,
  unlessRefused,
} from '@/api/errors'
import { guardUser } from '@/api/http'
import { readForChange } from '@/api/login'
import { askConfirm } from '@/shell/dialogs'
import { userStore } from '@/store/user'
import { t } from '@/texts'
import { useSentRecord } from '@/utils/app/unsaved-pages'

/** Where a write without an answer is remembered. */
interface Memory {
  read: () => unknown[] | undefined
  /** Takes the arguments of a write that is about to be sent. */
  keep: (args: unknown[]) => void
  forget: () => void
}

/** Remembers the arguments as the `value` of a record. */
const memoryIn = (record: { value?: unknown[] }): Memory => ({
  read: () => record.value,
  keep: args => (record.value = args),
  forget: () => (record.value = undefined),
})

interface Write<Args extends unknown[], Result> {
  send: (...args: Args) => Promise<Result>
  /** Reads what `send` would have made, as the reply would have named it; undefined when the service does not have it. */
  find: (...args: Args) => Promise<Result | undefined>
  /** One that outlives the page still knows the write after a reload. */
  memory?: Memory
}

/** Pauses before each look, in ms: the connection may only just be coming back. */
const pauses = [0, 1500, 4000]
/** On a dead connection, every look would take its full timeout. */
const patienceMs = 20_000
const pause = (ms: number) => new Promise<undefined>(resolve => setTimeout(resolve, ms))

/** Copies records and lists: a form that changes later must not change what was sent. Files stay as they are. */
function copyOf<Value>(value: Value): Value {
  if (Array.isArray(value)) return value.map(copyOf) as Value
  if (!value || Object.getPrototypeOf(value) !== Object.prototype) return value
  return Object.fromEntries(Object.entries(value).map(([key, part]) => [key, copyOf(part)])) as Value
}

/** In JSON, every file is the same empty record. */
const describe = (args: unknown[]) =>
  JSON.stringify(args, (_, value: unknown) =>
    value instanceof File ? [value.name, value.size, value.lastModified] : value,
  )

/**
 * Wraps a write that must not be carried out twice, such as a creation. When its reply is lost, the service is asked
 * whether it has the record, which then counts as the reply. As long as that is unknown, the write fails with an
 * `isOutcomeUnknown` error, and the next call looks again before it sends anything.
 */
export function sendOnce<Args extends unknown[], Result>({
  send,
  find,
  memory = memoryIn({}),
}: Write<Args, Result>) {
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

  /**
   * Looks for an earlier write without an answer: resolves to its result if that is what is asked for now, and to
   * undefined if this one may be sent. Rejects if the service does not answer, or the user does not want to risk a
   * duplicate.
   */
  async function settleEarlier(earlier: Args, args: Args): Promise<Result | undefined> {
    try {
      const found = await readForChange(() => find(...earlier))
      if (found === undefined || describe(earlier) === describe(args)) return found
    } catch (error) {
      if (error instanceof ApiError && !isRefusal(error))
        throw Object.assign(error, { isOutcomeUnknown: true })
    }
    if (await askConfirm({ tone: 'warning', title: t('errors.sendAgain') })) return undefined
    throw settled(new ApiError(0, undefined, 'Not sent again'))
  }

  return async (...args: Args): Promise<Result> => {
    const sent = copyOf(args)
    const earlier = memory.read() as Args | undefined
    let result = earlier && (await settleEarlier(earlier, sent))
    memory.keep(sent) // before the reply: the app may end
    try {
      if (result === undefined) result = await send(...sent)
    } catch (error) {
      if (isOutcomeUnknown(error)) result = await Promise.race([lookAgain(sent), pause(patienceMs)])
      else memory.forget()
      if (result === undefined) throw error
    }
    memory.forget()
    return result
  }
}

interface Creation<Args extends unknown[], Result, Entry> {
  send: (...args: Args) => Promise<Result>
  /** Reads the records of this kind that the service has now. */
  list: (...args: NoInfer<Args>) => Promise<readonly Entry[]>
  /** Whether a new one can be the one that was sent. By default any can. */
  isAlike?: (entry: NoInfer<Entry>, draft: NoInfer<Args[0]>) => boolean
}

/**
 * `sendOnce` for a new record: after a lost reply, one that is new in the list and alike is the one that was sent. Called
 * in a page's setup, it still knows that after a reload which gives back the page's form.
 */
export function createOnce<Args extends unknown[], Result, Entry extends { id: Id }>({
  send,
  list,
  isAlike = () => true,
}: Creation<Args, Result, Entry>) {
  /** `before` is null if the service refused to list what it has. */
  const uncertain = useSentRecord<{ value: Args; before: string[] | null }>()
  return sendOnce<Args, Result | Entry>({
    async send(...args) {
      uncertain.before = undefined // nothing has been sent yet
      const listed = await unlessRefused(readForChange(() => list(...args)))
      uncertain.before = listed?.map(({ id }) => String(id)) ?? null
      return send(...args)
    },
    async find(...args) {
      const { before } = uncertain
      if (before === null) throw new Error('Nothing to compare the list with')
      if (!before) return
      const listed = await list(...args)
      return listed.find(entry => !before.includes(String(entry.id)) && isAlike(entry, args[0]))
    },
    memory: memoryIn(uncertain),
  })
}

/** On a dead connection, a change takes its full timeout. The user should not wait for a second one. */
const repeatWithinMs = 10_000

/** Makes a change that does no harm if it is made twice, and makes it once more if its reply is soon lost. */
export async function repeatIfLost<Reply>(save: () => Promise<Reply>): Promise<Reply> {
  const startedAt = Date.now()
  try {
    return await save()
  } catch (error) {
    if (isOutcomeUnknown(error) && Date.now() - startedAt < repeatWithinMs) return save()
    throw error
  }
}

/** Deletes a record, once more if the reply is lost. One that is already gone counts as deleted. */
export async function ensureDeleted(remove: () => Promise<unknown>): Promise<void> {
  try {
    await repeatIfLost(remove)
  } catch (error) {
    if (!isMissing(error)) throw error
  }
}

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

/** Runs writes one after the other. What one user has started is not sent for the next one. */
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
      const stopIfUserChanged = guardUser()
      const result = earlier().then(() => {
        stopIfUserChanged()
        return write()
      })
      writes = Promise.allSettled([writes, result]).then(() => {}) // without the results, which would pile up
      return result
    },
  }
}
