import { BufferGeometry, Material, type Object3D, SkinnedMesh, Texture } from 'three'

const texturesOf = (material: Material): Texture[] =>
  Object.values(material).filter((value): value is Texture => value instanceof Texture)

/** The distinct GPU resources of an object and all below it. */
export function resourcesOf(root: Object3D) {
  const nodes: (Object3D & { geometry?: unknown; material?: unknown })[] = []
  root.traverse(node => nodes.push(node))
  const materials = new Set(
    nodes.flatMap(node => node.material).filter((it): it is Material => it instanceof Material),
  )
  return {
    geometries: new Set(
      nodes.map(node => node.geometry).filter((it): it is BufferGeometry => it instanceof BufferGeometry),
    ),
    materials,
    textures: new Set([...materials].flatMap(texturesOf)),
    skeletons: new Set(nodes.flatMap(node => (node instanceof SkinnedMesh ? node.skeleton : []))),
  }
}

export function disposeObject(root: Object3D) {
  for (const resources of Object.values(resourcesOf(root)))
    for (const resource of resources) resource.dispose()
}
