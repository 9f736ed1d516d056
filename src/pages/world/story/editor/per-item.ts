import { computed, type ComputedRef } from 'vue'

/** Caches a measure for each reactive item, so that a key press in one chapter does not measure all the others. */
export function perItem<Item extends object, Result>(measure: (item: Item) => Result) {
  const results = new WeakMap<Item, ComputedRef<Result>>()
  return (item: Item): Result => {
    if (!results.has(item))
      results.set(
        item,
        computed(() => measure(item)),
      )
    return results.get(item)!.value
  }
}
