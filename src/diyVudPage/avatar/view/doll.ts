import { Group, type Mesh, type Texture } from 'three'
import type { ApplyTexturePayload, AvatarPartSpec, MakeupLayerSpec, SlotColor } from './commands'
import {
  clearTextures,
  isEyeMesh,
  lookOf,
  materialsOf,
  meshesOf,
  prepareSlotMaterials,
  setTexture,
} from './materials'
import { ModelCache, type ModelLoader } from './model-cache'
import { AvatarWardrobe } from './wardrobe'

/** A colour, or the picture of the model's own texture. */
export type Fill = string | CanvasImageSource
export type Compose = (layers: MakeupLayerSpec[], fill: Fill) => Promise<Texture | undefined>

const headSlots = ['头部-开眼', '头部-眠眼']
const white = '#ffffff'

/** Splits the meshes into the groups that get one texture each, with the layers and the fill of that texture. */
function textureGroups(
  meshes: Mesh[],
  { url, makeupLayers, textureTarget, isMakeup, skinColor }: ApplyTexturePayload,
) {
  const layers = makeupLayers.length ? makeupLayers : url ? [{ base: url, target: textureTarget }] : []
  const eyes = isMakeup ? meshes.filter(isEyeMesh) : []
  const face = meshes.filter(mesh => !eyes.includes(mesh))
  const [faceLook] = face.flatMap(materialsOf).map(lookOf)
  const ownFill = (faceLook?.map?.image as CanvasImageSource | undefined) ?? faceLook?.color.getStyle()
  return [
    {
      meshes: face,
      layers: layers.filter(({ target }) => target !== 'eyes'),
      fill: skinColor || ownFill || white,
    },
    { meshes: eyes, layers: layers.filter(({ target }) => target !== 'face'), fill: white },
  ].filter(group => group.meshes.length && group.layers.length)
}

/** The doll's parts, colours and textures; it needs no renderer. */
export function createDoll(loader: ModelLoader, compose: Compose) {
  const model = new Group()
  const cache = new ModelCache(loader)
  const wardrobe = new AvatarWardrobe(model, cache)
  const { parts } = wardrobe
  /** The composed textures that parts may still use. */
  const textures = new Set<Texture>()
  /** Raised by every command after which a composition in progress must not be applied. */
  let textureVersion = 0

  const place = (spec: AvatarPartSpec) =>
    wardrobe.replace(spec, part => prepareSlotMaterials(part, spec.slotKey, spec.color))

  function applyPartColor({ slotKey, color }: SlotColor) {
    const part = parts.get(slotKey)
    if (part) prepareSlotMaterials(part, slotKey, color)
  }

  function releaseUnusedTextures() {
    const used = meshesOf(model)
      .flatMap(materialsOf)
      .map(({ map }) => map)
    for (const texture of textures) {
      if (used.includes(texture)) continue
      texture.dispose()
      textures.delete(texture)
    }
  }

  function clear() {
    textureVersion++
    wardrobe.clear()
    model.position.set(0, 0, 0)
    model.rotation.set(0, 0, 0)
    model.scale.setScalar(1)
    releaseUnusedTextures()
  }

  return {
    model,
    parts,
    applyPartColor,
    releaseUnusedTextures,

    /** `onPlaced` runs once the parts that could be loaded are on the doll, even if others failed. */
    async init(specs: AvatarPartSpec[], onPlaced: () => void) {
      clear()
      const { generation } = wardrobe
      const results = await Promise.allSettled(specs.map(place))
      if (generation !== wardrobe.generation) throw new Error('Model load superseded')
      if (parts.size) onPlaced()
      const failed = results.filter(({ status }) => status === 'rejected').length
      if (failed) throw new Error(`Model resources failed to load: ${failed}`)
    },

    async replacePart(spec: AvatarPartSpec) {
      textureVersion++
      if (!(await place(spec))) throw new Error('Model selection superseded')
    },

    removePart(slotKey: string) {
      if (!slotKey) return
      textureVersion++
      wardrobe.remove(slotKey)
    },

    applySkinColor(payload: SlotColor) {
      if (parts.has(payload.slotKey)) textureVersion++
      applyPartColor(payload)
    },

    async applyTexture(payload: ApplyTexturePayload) {
      const version = ++textureVersion
      const { isMakeup, targetSlotKeys } = payload
      const meshes = (isMakeup ? headSlots : targetSlotKeys).flatMap(slotKey => meshesOf(parts.get(slotKey)))
      const groups = textureGroups(meshes, payload)
      if (!groups.length) return
      // A texture holds nothing on the GPU before it is drawn, so a discarded one needs no disposal.
      const composed = await Promise.all(groups.map(({ layers, fill }) => compose(layers, fill)))
      if (version !== textureVersion) throw new Error('Texture selection superseded')
      for (const [index, texture] of composed.entries()) {
        if (!texture) continue
        textures.add(texture)
        setTexture(groups[index].meshes, texture, { isMakeup })
      }
    },

    clearTexture(slotKeys: string[]) {
      textureVersion++
      for (const slotKey of slotKeys) clearTextures(meshesOf(parts.get(slotKey)))
    },

    /** Makes every load and composition in progress stale. */
    cancelPending() {
      wardrobe.generation++
      textureVersion++
    },

    dispose() {
      clear()
      cache.dispose()
    },
  }
}

export type Doll = ReturnType<typeof createDoll>
