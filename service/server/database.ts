import { lineFor, type Reader } from '../language'

/** A record as a database keeps it: no blanks around its texts, and 1 or 0 for a flag unless it `keepsFlags`. */
export const toRow = <Data extends object>(record: Data, { keepsFlags = false } = {}): Data =>
  JSON.parse(JSON.stringify(record), (_name, value) => {
    if (typeof value === 'boolean' && !keepsFlags) return Number(value)
    return typeof value === 'string' ? value.trim() : value
  })

/** The reply to a request; an empty text is sent as null. */
export const toReply = (reader: Reader, data: unknown) =>
  JSON.stringify({ code: 0, msg: 'success', data }, (_name, value) =>
    value === '' ? null : lineFor(reader, value),
  )
