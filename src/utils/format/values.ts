/** Reads a service flag: true, 1, "1" and "true" in any letter case are on. */
export const isOn = (flag: unknown): boolean => ['true', '1'].includes(String(flag).toLowerCase())

/** 0 for what is not a finite number. */
export const readNumber = (value: unknown): number => (Number.isFinite(Number(value)) ? Number(value) : 0)

/** The first value that is a text and not blank, trimmed. */
export const firstText = (...values: unknown[]): string =>
  values.map(value => (typeof value === 'string' ? value.trim() : '')).find(Boolean) ?? ''

/** Undefined for a text that is not JSON. */
export function parseJson(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}

/** Reads an object that may have been sent as JSON. Anything else, a list included, gives an empty one. */
export function readObject(value: unknown): Record<string, unknown> {
  const parsed = typeof value === 'string' ? parseJson(value) : value
  return parsed && typeof parsed === 'object' && !Array.isArray(parsed) ? { ...parsed } : {}
}

/** An empty list for anything but a list: the service may send null for one. */
export const readList = <Entry>(value: readonly Entry[] | null | undefined): Entry[] =>
  Array.isArray(value) ? (value as Entry[]) : []
