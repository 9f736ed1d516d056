import { computed, proxyRefs, ref, type Ref } from 'vue'

/** A list with one selected item. The number of a removed item is not used again. */
export function createNumberedTabs<Item>() {
  const items = ref([]) as Ref<(Item & { number: number })[]>
  const selectedNumber = ref(0)
  const selected = computed(() => items.value.find(({ number }) => number === selectedNumber.value))
  let lastNumber = 0

  /** Keeps the place of the selection, also over a list that is too short for it. */
  function reset(loaded: Item[]) {
    const index = items.value.findIndex(({ number }) => number === selectedNumber.value)
    selectedNumber.value = index + 1 || selectedNumber.value || 1
    items.value = loaded.map((item, index) => ({ ...item, number: index + 1 }))
    lastNumber = loaded.length
  }

  function add(item: Item) {
    selectedNumber.value = ++lastNumber
    items.value.push({ ...item, number: lastNumber })
  }

  /** Selects the next item, else the one before. */
  function removeSelected() {
    if (!selected.value) return
    const index = items.value.indexOf(selected.value)
    items.value.splice(index, 1)
    selectedNumber.value = (items.value.at(index) ?? items.value.at(-1))?.number ?? 0
  }

  return proxyRefs({ items, selectedNumber, selected, reset, add, removeSelected })
}
