import { getCurrentScope } from 'vue'
import { describeError } from '@/platform/log'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import type { AvatarCommands } from '../../view/commands'
import type { Busy } from '../busy'
import {
  configurePart,
  firstAssetOf,
  initialConfig,
  isModel,
  variantOptions,
  type ConfiguredPart,
  type PartConfig,
  type VariantOption,
} from '../parts/configuration'
import { displacedBy } from '../parts/exclusion'
import { isBody, isHead, slotOf, tabOf, type Part } from '../parts/part'
import type { Design } from './design'
import { createTextures } from './textures'

interface ApplyOptions {
  /** Becomes the part's configuration once the view shows it. */
  change?: Partial<PartConfig>
  /** Another colour or variant of a worn part, which displaces nothing. */
  isAdjustment?: boolean
}

/**
 * Changes the design and the view together. A part enters the design only when the view shows it, so a failure leaves
 * the design as it is at that moment, with whatever was removed meanwhile still removed.
 */
export function createApplying({ design, view, busy }: { design: Design; view: AvatarCommands; busy: Busy }) {
  const scope = getCurrentScope()!
  const textures = createTextures(design, view)
  /** The part that the view is loading; emptied when the user withdraws it. */
  let loading: ConfiguredPart | undefined
  /** A displaced head stays on view until another head model replaces it. */
  let displacedHeadSlot = ''

  const resendQuietly = () =>
    textures.resend().catch(error => console.warn('[avatar] no textures', describeError(error)))

  /** A head without a colour of its own keeps its model's look, until the body has another skin than its first. */
  function colorOf(part: ConfiguredPart): string {
    if (part.appliedColor || !isHead(part) || !design.body) return part.appliedColor
    return design.skinColor === variantOptions(design.body)[0]?.color ? '' : design.skinColor
  }

  const specOf = (part: ConfiguredPart) => ({
    slotKey: design.viewSlotOf(part),
    url: part.fileUrl,
    color: colorOf(part),
  })

  function paint(part: ConfiguredPart) {
    const payload = { slotKey: design.viewSlotOf(part), color: colorOf(part) }
    if (isBody(part) || isHead(part)) view.applySkinColor(payload)
    else if (payload.color) view.applyPartColor(payload)
  }

  function hide(parts: ConfiguredPart[]) {
    for (const part of parts.filter(isModel)) view.removePart(design.viewSlotOf(part))
    textures.clear(parts.filter(part => !isModel(part)))
  }

  async function show(part: ConfiguredPart, displaced: ConfiguredPart[]) {
    const otherHead = displaced.find(other => isHead(other) && isModel(other))
    const others = displaced.filter(other => other !== otherHead)
    const headSlot = otherHead ? slotOf(otherHead) : displacedHeadSlot
    if (isModel(part)) {
      const exclusiveSlotKey = isHead(part) && headSlot !== slotOf(part) ? headSlot : ''
      await view.replacePart({ ...specOf(part), exclusiveSlotKey })
      hide(others)
    } else if (firstAssetOf(part)) {
      hide(others)
      await textures.apply(part)
    } else {
      hide([...others, ...design.worn.filter(other => slotOf(other) === slotOf(part))])
    }
    if (isHead(part)) displacedHeadSlot = isModel(part) ? '' : headSlot
  }

  async function replace(part: Part, { change, isAdjustment }: ApplyOptions): Promise<boolean> {
    const config = { ...design.configOf(part), ...change }
    const next = (loading = configurePart(part, config))
    const displaced = isAdjustment ? [] : displacedBy(next, design.worn)
    try {
      await show(next, displaced)
      if (loading !== next) return false
      displaced.forEach(design.remove)
      design.wear(part, config)
      paint(next)
      await textures.resend()
      return true
    } catch (error) {
      if (!scope.active || loading !== next) return false
      console.warn('[avatar] part not applied', describeError(error))
      await resendQuietly()
      if (!view.isUnsupported) showFailure(error, t('common.fail'))
      return false
    } finally {
      loading = undefined
    }
  }

  /** Tells the user to wait when it is false. */
  function isReady(): boolean {
    if (busy.text) showToast(t('avatarBuilder.modelLoadingWait'))
    return !busy.text
  }

  /** A swatch without a colour leaves the skin as it is. */
  function changeSkin({ variantCode, color }: Pick<VariantOption, 'variantCode' | 'color'>) {
    if (!design.body) return
    design.configure(design.body, { variantCode, selectedColor: color || design.skinColor })
    design.worn.filter(part => isBody(part) || isHead(part)).forEach(paint)
    void resendQuietly()
  }

  return {
    isReady,
    changeSkin,
    /** False when the part was refused, withdrawn or failed; the user has been told why. */
    apply: async (part: Part, options: ApplyOptions = {}): Promise<boolean> =>
      isReady() && busy.during(t('avatarBuilder.switchingModel'), () => replace(part, options)),

    /** Takes a tab's parts off, and withdraws the one that is loading for it. */
    clearTab(tab: string, parts: ConfiguredPart[]) {
      const withdrawn = loading && tabOf(loading) === tab ? [loading] : []
      if (withdrawn.length) loading = undefined
      if (!parts.length && !withdrawn.length) return
      hide(parts.length ? parts : withdrawn)
      parts.forEach(design.remove)
      void resendQuietly()
    },

    /** Fills the empty design at once, and resolves when the view shows it. */
    async load(parts: Part[]) {
      for (const part of parts) design.wear(part, initialConfig(part))
      const models = design.worn.filter(isModel)
      if (!models.length) return
      const placed = view.initModel(models.map(specOf))
      await placed.catch(() => {}) // the parts that did load still get their skin and makeup
      const [firstSkin] = design.body && !design.body.componentParams ? variantOptions(design.body) : []
      if (firstSkin && !design.skinColor) changeSkin(firstSkin)
      await textures.resend()
      await placed
    },
  }
}

export type Applying = ReturnType<typeof createApplying>
