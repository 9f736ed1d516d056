import type { AvatarCommands, MakeupLayerSpec } from '../../view/commands'
import { firstAssetOf, isModel, tintOf, type ConfiguredPart } from '../parts/configuration'
import { displacedBy } from '../parts/exclusion'
import {
  bodyCategory,
  eyeMenuTab,
  eyeStateTabs,
  headCategory,
  isFullMakeup,
  isHead,
  isMakeup,
  isTextureResource,
  slotOf,
  tabOf,
} from '../parts/part'
import type { Design } from './design'

const isEyePart = (part: ConfiguredPart) =>
  part._parentTabName === eyeMenuTab || ['眼睛', eyeMenuTab].includes(tabOf(part))

/** Makeup, and eyes or brows that are a picture instead of a model. All of it is drawn on the head. */
const isPainted = (part: ConfiguredPart) =>
  isMakeup(part) || (isEyePart(part) && !isHead(part) && !isModel(part))

function layerOf(part: ConfiguredPart): MakeupLayerSpec {
  const hasMask = part.maskUrl || part.leftMaskUrl || part.rightMaskUrl
  const isForEyes = /眼球|眼珠|瞳|虹膜|eyeball/i.test(`${part.childSubCategory} ${part.name}`)
  return {
    base: part.fileUrl || part.waterMapUrl,
    target: isFullMakeup(part) && !tintOf(part) ? 'all' : isForEyes ? 'eyes' : 'face',
    mask: part.maskUrl,
    leftMask: part.leftMaskUrl,
    rightMask: part.rightMaskUrl,
    color: hasMask ? tintOf(part) : '',
    maskMode: part.selectedMaskMode,
  }
}

/** Turns the design's makeup and other texture parts into commands for the view. */
export function createTextures(design: Design, view: AvatarCommands) {
  let latestResend = 0

  /**
   * All that is painted on the head shares one texture, so each request carries it all, with `part` in its slot. Eyes
   * lie over a full makeup.
   */
  function paintedWith(part: ConfiguredPart): ConfiguredPart[] {
    if (!isPainted(part)) return []
    const displaced = displacedBy(part, design.worn)
    const painted = design.worn.filter(each => isPainted(each) && !displaced.includes(each))
    const bySlot = new Map([...painted, part].map(each => [slotOf(each), each]))
    return [...bySlot.values()].sort((a, b) => +isFullMakeup(b) - +isFullMakeup(a))
  }

  function apply(part: ConfiguredPart): Promise<void> {
    const painted = paintedWith(part)
    const isSinglePicture = painted.length === 1 && isFullMakeup(part) && !tintOf(part)
    const makeupLayers = isSinglePicture ? [] : painted.filter(firstAssetOf).map(layerOf)
    // A full makeup replaces the lips and the blush that the head came with; any other lies over them.
    const keepsOwnFace = painted.length > 0 && !painted.some(isFullMakeup)
    return view.applyTexture({
      targetSlotKeys: [design.viewSlotOf(part)],
      url: makeupLayers.length ? '' : firstAssetOf(part),
      makeupLayers,
      skinColor: keepsOwnFace ? '' : design.skinColor,
      isMakeup: isPainted(part),
      textureTarget: layerOf(part).target,
    })
  }

  function headSlots(): string[] {
    const heads = design.worn.filter(isHead)
    return heads.length ? heads.map(slotOf) : eyeStateTabs.map(tab => `${headCategory}-${tab}`)
  }

  /** Takes the parts' textures off; all makeup goes with one command. */
  function clear(parts: ConfiguredPart[]) {
    for (const part of parts) if (!isPainted(part)) view.clearTexture([slotOf(part)])
    if (parts.some(isPainted))
      view.clearTexture([...headSlots(), ...(parts.some(isFullMakeup) ? [bodyCategory] : [])])
  }

  /** Colours and new models take textures off, so every change ends with this. A newer call takes over from an older. */
  async function resend() {
    const run = ++latestResend
    const others = design.worn.filter(
      part => !isPainted(part) && [part.fileUrl, part.waterMapUrl].some(isTextureResource),
    )
    const makeups = design.worn.filter(part => isPainted(part) && firstAssetOf(part))
    const makeup = makeups.find(part => tabOf(part) === '全妆') ?? makeups.find(isFullMakeup) ?? makeups[0]
    try {
      for (const part of makeup ? [...others, makeup] : others) if (run === latestResend) await apply(part)
    } catch (error) {
      if (run === latestResend) throw error
    }
  }

  return { apply, clear, resend }
}
