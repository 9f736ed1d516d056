import { describeError } from './log'

/** Local key-value storage for JSON values; a missing key reads as undefined. */
const memory = new Map<string, string>()
const area = (() => {
  try {
    return globalThis.localStorage ?? null
  } catch {
    return null // storage is switched off in this browser: keep the values for this run
  }
})()

export function readStorage<T = unknown>(key: string): T | undefined {
  const text = area ? area.getItem(key) : (memory.get(key) ?? null)
  if (text === null) return undefined
  try {
    return JSON.parse(text) as T
  } catch {
    return text as T
  }
}

export function writeStorage(key: string, value: unknown) {
  const text = JSON.stringify(value)
  try {
    if (area) area.setItem(key, text)
    else memory.set(key, text)
  } catch (error) {
    console.warn('[storage] not written', key, describeError(error))
  }
}

export function removeStorage(key: string) {
  if (area) area.removeItem(key)
  else memory.delete(key)
}
