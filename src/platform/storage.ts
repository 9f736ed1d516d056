import { describeError } from './log'

type Area = 'localStorage' | 'sessionStorage'

/** A key-value storage for JSON values; a missing key reads as undefined. */
function createStorage(name: Area) {
  /** What the browser does not take, because its storage is full or switched off, lasts until the app ends. */
  const memory = new Map<string, string>()
  const area = (() => {
    try {
      return globalThis[name] ?? null
    } catch {
      return null
    }
  })()
  return {
    read<T = unknown>(key: string): T | undefined {
      const text = memory.get(key) ?? area?.getItem(key)
      if (text == null) return undefined
      try {
        return JSON.parse(text) as T
      } catch {
        return text as T
      }
    },
    write(key: string, value: unknown) {
      const text = JSON.stringify(value)
      memory.set(key, text)
      if (!area) return
      try {
        area.setItem(key, text)
        memory.delete(key)
      } catch (error) {
        console.warn('[storage] not written', key, describeError(error))
      }
    },
    remove(key: string) {
      area?.removeItem(key)
      memory.delete(key)
    },
  }
}

const local = createStorage('localStorage')
export const { read: readStorage, write: writeStorage, remove: removeStorage } = local

/** Each of a browser's tabs has its own. A phone has only one, which may end in the background and start again. */
export const tabStorage = globalThis.window?.quenvaleHost ? local : createStorage('sessionStorage')
