import { ref, watch, type Ref } from 'vue'
import { readStorage, writeStorage } from '@/platform/storage'

/** A value that is kept on the device, for all users. `read` turns whatever is stored into a valid value. */
export function usePreference<Value>(key: string, read: (stored: unknown) => Value): Ref<Value> {
  const value = ref(read(readStorage(key))) as Ref<Value>
  watch(value, () => writeStorage(key, value.value), { flush: 'sync' })
  return value
}

/** One of `choices`, by default the first. */
export const useChoice = <Choice extends string>(key: string, choices: readonly Choice[]) =>
  usePreference(key, stored => choices.find(choice => choice === stored) ?? choices[0])
