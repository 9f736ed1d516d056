/**
 * Stories are written by strangers, so any field may hold any JSON value. These readers never throw, which
 * `String()` and `Number()` do for an object such as `{ "toString": 1 }`.
 */
export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/** The same record with its fields in order, to compare two as JSON: the service need not keep their order. */
export const withSortedFields = (record: Record<string, unknown>) =>
  Object.fromEntries(
    Object.keys(record)
      .sort()
      .map(key => [key, record[key]]),
  )

export const toText = (value: unknown): string =>
  value === undefined || typeof value === 'object' ? '' : String(value)

/** NaN for blank text, null, lists and records. */
export const toNumber = (value: unknown): number =>
  typeof value === 'boolean' || toText(value).trim() ? Number(value) : NaN
