import { computed, proxyRefs, shallowReactive } from 'vue'
import { configurePart, initialConfig, type PartConfig } from '../parts/configuration'
import { isBody, keyOf, priceInFen, slotOf, tabOf, type Part } from '../parts/part'

interface CartLine {
  slotKey: string
  part: Part
  /** In fen. */
  price: number
  checked: boolean
}

/** The parts on the doll, what the user chose for them, and the cart. It does not depend on the view. */
export function createDesign() {
  const parts = shallowReactive(new Map<string, Part>())
  /** By part, so that a part which was switched away comes back as it was. */
  const configs = shallowReactive(new Map<string, PartConfig>())
  /** The slots with a priced part, and whether their line is ticked. */
  const ticks = shallowReactive(new Map<string, boolean>())
  /** Unticking a line also takes the mark off the part's tile. */
  const unmarked = shallowReactive(new Set<string>())
  const viewSlots = new Map<string, string>()

  const configOf = (part: Part) => configs.get(keyOf(part)) ?? initialConfig(part)
  const configured = (part: Part) => configurePart(part, configOf(part))
  const worn = computed(() => [...parts.values()].map(configured))
  const body = computed(() => worn.value.find(isBody))
  const cart = computed(() =>
    [...ticks].map(([slotKey, checked]): CartLine => {
      const part = parts.get(slotKey)!
      return { slotKey, part, price: priceInFen(part), checked }
    }),
  )
  const checkedLines = computed(() => cart.value.filter(line => line.checked))

  function wear(part: Part, config = configOf(part)) {
    const slot = slotOf(part)
    parts.set(slot, part)
    configs.set(keyOf(part), config)
    unmarked.delete(slot)
    if (priceInFen(part) > 0) ticks.set(slot, ticks.get(slot) ?? true)
    else ticks.delete(slot)
  }

  function remove(part: Part) {
    const slot = slotOf(part)
    ticks.delete(slot)
    parts.delete(slot)
    unmarked.delete(slot)
    configs.delete(keyOf(part))
  }

  return proxyRefs({
    /** In the order in which the slots were first filled. */
    worn,
    marked: computed(() => worn.value.filter(part => !unmarked.has(slotOf(part)))),
    body,
    skinColor: computed(() => body.value?.appliedColor ?? ''),
    cart,
    checkedLines,
    totalPrice: computed(() => checkedLines.value.reduce((sum, line) => sum + line.price, 0)),
    configOf,
    configured,
    wear,
    remove,
    /** The worn parts of a tab, without their configuration. */
    inTab: (tab: string) => [...parts.values()].filter(part => tabOf(part) === tab),
    configure(part: Part, change: Partial<PartConfig>) {
      configs.set(keyOf(part), { ...configOf(part), ...change })
    },
    toggleLine({ slotKey, checked }: CartLine) {
      ticks.set(slotKey, !checked)
      if (checked) unmarked.add(slotKey)
      else unmarked.delete(slotKey)
    },
    /** Gives a worn part another record and slot. Its choices, price and tick stay, and so does its place in the view. */
    move(from: Part, to: Part) {
      const config = configOf(from)
      const checked = ticks.get(slotOf(from))
      remove(from)
      wear({ ...to, price: from.price }, config)
      if (checked === false) ticks.set(slotOf(to), false)
      viewSlots.set(slotOf(to), slotOf(from))
    },
    /** The worn parts, each with its configuration as its initial one. */
    snapshot: () =>
      [...parts.values()].map((part): Part => {
        const { variantCode, selectedColor, maskMode } = configOf(part)
        return { ...part, selectedVariantCode: variantCode, selectedColor, selectedMaskMode: maskMode }
      }),
    viewSlotOf: (part: Part) => viewSlots.get(slotOf(part)) ?? slotOf(part),
  })
}

export type Design = ReturnType<typeof createDesign>
