import { describeError } from './log'

/** What the local storage does not take, because it is full or switched off, lasts until the app ends. */
const memory = new Map<string, string>()
const area = (() => {
  try {
    return globalThis.localStorage ?? null
  } catch {
    return null
  }
})()

/** Local key-value storage for JSON values; a missing key reads as undefined. */
export function readStorage<T = unknown>(key: string): T | undefined {
  const text = memory.get(key) ?? area?.getItem(key)
  if (text == null) return undefined
  try {
    return JSON.parse(text) as T
  } catch {
    return text as T
  }
}

export function writeStorage(key: string, value: unknown) {
  const text = JSON.stringify(value)
  memory.set(key, text)
  if (!area) return
  try {
    area.setItem(key, text)
    memory.delete(key)
  } catch (error) {
    console.warn('[storage] not written', key, describeError(error))
  }
}

export function removeStorage(key: string) {
  area?.removeItem(key)
  memory.delete(key)
}
