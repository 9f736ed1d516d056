import { ApiError, settled } from '@/api/errors'
import { askConfirm, type ConfirmOptions } from '@/shell/dialogs'
import { t } from '@/texts'

const isSame = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b)

/** A JSON replacer: the service may trim a text, and send null for an empty one and 1 or 0 for a flag. */
function asStored(_key: string, value: unknown) {
  if (typeof value === 'boolean') return Number(value)
  return (typeof value === 'string' ? value.trim() || null : value) ?? null
}
/** Whether the service may send the same for both. */
export const isSameStored = (a: unknown, b: unknown) =>
  JSON.stringify(a, asStored) === JSON.stringify(b, asStored)

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && !!value && !Array.isArray(value)

/**
 * Completes a form that an older build has stored with the fields that only the page's form has `now`. `other` is the
 * stored form before or after the user's edits: a field that it has was cleared or filled in, and is not new.
 */
export function withNewFields(stored: unknown, now: unknown, other: unknown): unknown {
  if (!isRecord(stored) || !isRecord(now) || !isRecord(other)) return stored
  const keys = Object.keys({ ...now, ...stored }).filter(key => key in stored || !(key in other))
  const complete = (key: string) =>
    key in stored ? withNewFields(stored[key], now[key], other[key]) : now[key]
  return Object.fromEntries(keys.map(key => [key, complete(key)]))
}

/** The question whether a save may replace what has been changed elsewhere. */
export const replaceQuestion = (): ConfirmOptions => ({
  tone: 'warning',
  title: t('common.changedElsewhereTitle'),
  content: t('common.changedElsewhereContent'),
  confirmText: t('common.changedElsewhereSave'),
})

/**
 * For a record that is saved as a whole: returns it as the service has it now, with the user's edits over it, which are
 * what differs between `before` and `edited`. A list counts as one value. If a text or a list has been changed on both
 * sides, the user is asked; to decline rejects with a settled error.
 */
export async function mergeEdits<Data>(before: Data, edited: Data, latest: Data): Promise<Data> {
  let isContested = false
  function merge(from: unknown, to: unknown, now: unknown): unknown {
    if (isSame(from, to)) return now
    if (isRecord(to) && isRecord(now)) {
      const old = isRecord(from) ? from : {}
      const keys = Object.keys({ ...now, ...to })
      return Object.fromEntries(keys.map(key => [key, merge(old[key], to[key], now[key])]))
    }
    const isText = typeof to === 'string' || Array.isArray(to)
    isContested ||= isText && !isSameStored(from, now) && !isSameStored(to, now)
    return to
  }
  const merged = merge(before, edited, latest) as Data
  if (isContested && !(await askConfirm(replaceQuestion())))
    throw settled(new ApiError(0, undefined, 'Not saved'))
  return merged
}
