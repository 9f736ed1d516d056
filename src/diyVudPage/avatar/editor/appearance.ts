import { computed, proxyRefs, ref, watch } from 'vue'
import type { AvatarCommands, Viewport } from '../view/commands'
import type { Design } from './design/design'
import { selectedOptionKey, variantOptions, type VariantOption } from './parts/configuration'
import { headCategory } from './parts/part'

const plainSkins = ['#FFFFFF', '#AB9394', '#FFDCB5'].map((color): VariantOption => ({
  key: color,
  variantCode: '',
  color,
  label: color,
  previewUrl: '',
}))

/** The skin swatches: the body's variants, or plain colours for a body without any. */
export function skinOptions({ body, skinColor }: Design) {
  if (!body) return { options: [], key: '' }
  if (!body.variants.length) return { options: plainSkins, key: skinColor }
  return { options: variantOptions(body), key: selectedOptionKey(body) }
}

/** Whether the camera shows the face or the whole body. */
export function createViewport(design: Design, view: AvatarCommands) {
  const current = ref<Viewport>('身体')
  const hasHead = computed(() => design.worn.some(part => part.category === headCategory))
  const canSwitch = computed(() => hasHead.value && !!design.body)

  function change(viewport: Viewport) {
    current.value = viewport
    view.changeViewport(viewport)
  }
  const reset = () => change(hasHead.value && !design.body ? '脸部' : '身体')
  // Without the switch, the user could not leave the face.
  watch(canSwitch, can => can || reset())

  return proxyRefs({
    canSwitch,
    showsFace: computed(() => current.value === '脸部'),
    toggle: () => change(current.value === '脸部' ? '身体' : '脸部'),
    reset,
  })
}
