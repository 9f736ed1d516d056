import { md5 } from '@noble/hashes/legacy.js'
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js'
import type { Envelope } from '@/api/errors'
import type { AttributionResult } from '@/api/modules/marketing'
import { describeError } from '@/platform/log'
import { readStorage, writeStorage } from '@/platform/storage'

export interface ReportOptions {
  /** Report even when the install is matched, the window has closed or the last attempt was recent. */
  force?: boolean
  noAuth?: boolean
}

const windowLength = 3 * 24 * 3_600_000
const attemptGap = 3_600_000

/** A channel reports at most once an hour, until the service matches the install or three days have passed. */
export function attributionWindow(keyPrefix: string) {
  const [matched, first, last] = ['MatchedAt', 'FirstAttemptAt', 'LastAttemptAt'].map(key => keyPrefix + key)
  const timeOf = (key: string) => Number(readStorage(key)) || 0
  return {
    isDue() {
      if (timeOf(matched)) return false
      if (timeOf(first) && Date.now() - timeOf(first) > windowLength) return false
      return Date.now() - timeOf(last) >= attemptGap
    },
    noteAttempt() {
      if (!timeOf(first)) writeStorage(first, Date.now())
      writeStorage(last, Date.now())
    },
    noteMatch: () => writeStorage(matched, Date.now()),
  }
}

/** The result is the envelope's data or, without data, the envelope itself. */
export const resultOf = (reply: Envelope<AttributionResult>) =>
  (reply.data ?? reply) as boolean | { matched?: unknown }

export const md5Hex = (text: string) => bytesToHex(md5(utf8ToBytes(text)))

/** Runs a call of a native SDK; a failure is logged and gives undefined. */
export function trySdk<T>(run: () => T): T | undefined {
  try {
    return run()
  } catch (error) {
    console.warn('[attribution] an SDK failed', describeError(error))
  }
}
