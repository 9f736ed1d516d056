import { computed, proxyRefs, ref, watch } from 'vue'
import type { MaskMode } from '../../view/commands'
import type { Applying } from '../design/applying'
import type { Design } from '../design/design'
import { selectedOptionKey, variantOptions, type VariantOption } from '../parts/configuration'
import { functionTypes, isTintable, keyOf, tabOf, type Part } from '../parts/part'
import type { Catalogue } from './catalogue'

interface Dependencies {
  design: Design
  catalogue: Catalogue
  applying: Applying
}

const hasPanel = (part: Part) => isTintable(part) || part.functionType === functionTypes.modelList

/** The chosen part of the open tab, and the taps that change it. */
export function createSelection({ design, catalogue, applying }: Dependencies) {
  const isPanelOpen = ref(true)
  watch(
    () => catalogue.partTab,
    () => (isPanelOpen.value = true),
  )

  /** Empty for "none". */
  const key = computed(() => {
    const own = design.marked.find(part => tabOf(part) === catalogue.partTab)
    const markedKeys = design.marked.map(keyOf)
    return own ? keyOf(own) : (catalogue.parts.map(keyOf).find(key => markedKeys.includes(key)) ?? '')
  })
  const record = computed(() => catalogue.parts.find(part => keyOf(part) === key.value))
  const part = computed(() => record.value && design.configured(record.value))
  const optionKey = computed(() => (part.value ? selectedOptionKey(part.value) : ''))

  async function choose(chosen: Part) {
    const isCurrent = keyOf(chosen) === key.value
    if (isCurrent && chosen.functionType === functionTypes.modelList) {
      isPanelOpen.value = !isPanelOpen.value
      return
    }
    if (hasPanel(chosen)) isPanelOpen.value = true
    // With its own record, a worn part that is chosen again does not count as a change.
    const worn = design.inTab(catalogue.partTab).find(part => keyOf(part) === keyOf(chosen))
    if (chosen.functionType !== functionTypes.colorList || design.configOf(chosen).selectedColor)
      return void (await applying.apply(worn ?? chosen))
    const [first] = variantOptions(chosen)
    if (first)
      await applying.apply(chosen, { change: { variantCode: first.variantCode, selectedColor: first.color } })
  }

  return proxyRefs({
    key,
    part,
    options: computed(() => (record.value ? variantOptions(record.value) : [])),
    optionKey,
    /** The panel of model variants or of the tint. */
    showsPanel: computed(() => isPanelOpen.value && !!part.value && hasPanel(part.value)),
    closePanel: () => (isPanelOpen.value = false),
    choose,
    chooseNone() {
      const tab = catalogue.partTab
      applying.clearTab(
        tab,
        design.worn.filter(worn => tabOf(worn) === tab || keyOf(worn) === key.value),
      )
    },
    /** The option that is already chosen clears the choice. */
    async chooseOption(option: VariantOption) {
      if (!record.value) return
      const { variantCode, color } = option.key === optionKey.value ? { variantCode: '', color: '' } : option
      await applying.apply(record.value, {
        change: { variantCode, selectedColor: color },
        isAdjustment: true,
      })
    },
    /** The tint stays in the part's configuration even if the view fails to show it. */
    async tint(selectedColor: string, maskMode: MaskMode) {
      if (!record.value || !applying.isReady()) return
      design.configure(record.value, { selectedColor, maskMode })
      await applying.apply(record.value, { isAdjustment: true })
    },
  })
}
