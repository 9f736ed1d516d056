import { Mesh, type MeshBasicMaterial, MeshStandardMaterial, type Object3D, type Texture } from 'three'

/** What a GLB file can bring: a physical material or an unlit one. */
type PartMaterial = MeshStandardMaterial | MeshBasicMaterial

const skinSlot = /^(素体|头部-(开眼|眠眼|素头))$/
const hairSlot = /头部-(前发|后发|发型)/
const eyeName = /eyeball|iris|pupil|yanjing|眼球|眼柄|eye[_ -]?stalk/i

const surfaces = {
  skin: { metalness: 0, roughness: 0.58, envMapIntensity: 0.3 },
  eye: { metalness: 0, roughness: 0.18, envMapIntensity: 0.65 },
  hair: { metalness: 0, roughness: 0.42, envMapIntensity: 0.3 },
}

export function meshesOf(part: Object3D | undefined): Mesh[] {
  const meshes: Mesh[] = []
  part?.traverse(node => node instanceof Mesh && meshes.push(node as Mesh))
  return meshes
}

export const materialsOf = (mesh: Mesh) =>
  [mesh.material].flat().filter((material): material is PartMaterial => 'color' in material)

export const isEyeMesh = (mesh: Mesh) =>
  eyeName.test(
    [mesh, mesh.material]
      .flat()
      .map(({ name }) => name)
      .join(' '),
  )

type Look = Pick<PartMaterial, 'color' | 'map' | 'vertexColors' | 'transparent' | 'alphaTest'>
/** What a material looks like without the textures that were put on it. */
const looksUnderTextures = new WeakMap<PartMaterial, Look>()
/** What a painted material looked like in its model. */
const ownLooks = new WeakMap<PartMaterial, Look>()

const copyLook = ({ color, map, vertexColors, transparent, alphaTest }: Look): Look => ({
  color: color.clone(),
  map,
  vertexColors,
  transparent,
  alphaTest,
})

export const lookOf = (material: PartMaterial): Look => looksUnderTextures.get(material) ?? material

function takeTextureOff(material: PartMaterial) {
  const look = looksUnderTextures.get(material)
  if (!look) return
  Object.assign(material, look)
  material.needsUpdate = true
  looksUnderTextures.delete(material)
}

function paintFlat(material: PartMaterial, color: string) {
  material.map = null
  material.vertexColors = false
  material.color.set(color)
}

/** Gives the material the flat `color` in place of its textures, or without one its model's own look. */
function recolor(material: PartMaterial, color?: string) {
  takeTextureOff(material)
  if (!ownLooks.has(material)) ownLooks.set(material, copyLook(material))
  Object.assign(material, copyLook(ownLooks.get(material)!))
  if (color) paintFlat(material, color)
}

function surfaceOf(mesh: Mesh, slotKey: string): keyof typeof surfaces | undefined {
  if (skinSlot.test(slotKey)) return isEyeMesh(mesh) ? 'eye' : 'skin'
  return hairSlot.test(slotKey) ? 'hair' : undefined
}

/** Gives skin, eyes and hair their surface, and all but the eyes their colour. */
export function prepareSlotMaterials(part: Object3D, slotKey: string, color?: string) {
  for (const mesh of meshesOf(part)) {
    const surface = surfaceOf(mesh, slotKey)
    for (const material of materialsOf(mesh)) {
      if (surface && material instanceof MeshStandardMaterial) {
        material.setValues(surfaces[surface])
        if (surface === 'skin' && color) material.emissive.set('#000000')
      }
      if (surface !== 'eye') recolor(material, color)
      else if (!material.map) paintFlat(material, '#ffffff')
      material.needsUpdate = true
    }
  }
}

/** The renderer ignores `envMapIntensity` for a material that only inherits the scene's environment. */
export function setEnvironment(root: Object3D, environment: Texture | null) {
  for (const material of meshesOf(root).flatMap(materialsOf))
    if (material instanceof MeshStandardMaterial) material.envMap = environment
}

/** Makeup holds the skin colour itself, so nothing of the material may tint it or cut it out. */
export function setTexture(meshes: Mesh[], texture: Texture, { isMakeup }: { isMakeup: boolean }) {
  for (const material of meshes.flatMap(materialsOf)) {
    looksUnderTextures.set(material, copyLook(lookOf(material)))
    if (isMakeup) {
      paintFlat(material, '#ffffff')
      material.transparent = false
      material.alphaTest = 0
    }
    material.map = texture
    material.needsUpdate = true
  }
}

export const clearTextures = (meshes: Mesh[]) => meshes.flatMap(materialsOf).forEach(takeTextureOff)
