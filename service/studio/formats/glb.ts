/*
 * Turns pieces into a binary glTF file whose meshes hang on the doll's joints. `toGlb` builds the
 * skeleton first, then merges the shapes of each piece, ties the vertices of a shape to the joint
 * that `boneOf` finds, and adds a material with textures from `toPng`. Joints are known by number
 * alone, so `bones`, the joints of the skin and the inverse matrices must list the skeleton in the
 * same order.
 */
import { type Accessor, Document, NodeIO, type Node, type TypedArray } from '@gltf-transform/core'
import { Color, Matrix4, Vector3 } from 'three'
import { mergeGeometries } from 'three/addons/utils/BufferGeometryUtils.js'
import { type Bone, skeleton } from '../models/body'
import type { Paint } from '../models/paint'
import { albedoOf, type Piece, type Shape } from '../models/shapes'
import { toPng } from './images'

const textureSize = 512
/** Dims the even light of the room, so that forms keep their shadows. */
const occlusion: Paint = () => [0.35, 0.35, 0.35, 1]

/**
 * A bone comes before its children, and one branch ends before the next begins: pelvis, chest,
 * head, then the arms. `addBone` walks the tree the same way.
 */
const flatten = (bone: Bone): Bone[] => [bone, ...(bone.children ?? []).flatMap(flatten)]
const bones = flatten(skeleton)

/** A jointed doll does not bend: a whole shape follows the joint that is nearest to its top. */
function boneOf(shape: Shape): number {
  shape.computeBoundingBox()
  // The upper arm reaches from about y 22 to 25.7. Its top is near the shoulder at 26, whereas its
  // centre would be almost as close to the elbow at 21.5.
  const top = shape.boundingBox!.getCenter(new Vector3()).setY(shape.boundingBox!.max.y)
  const distances = bones.map(({ at }) => top.distanceTo(new Vector3(...at)))
  return distances.indexOf(Math.min(...distances))
}

function createMaterial(document: Document, piece: Piece) {
  const { name, color, paint, roughness = 0.85, glow = 0, translucent } = piece
  // One pixel is enough for the occlusion, which is the same everywhere.
  const texture = (picture: Paint, size: number) =>
    document.createTexture().setMimeType('image/png').setImage(toPng(picture, size))
  const material = document
    .createMaterial(name)
    .setBaseColorFactor([...(albedoOf(piece).toArray() as [number, number, number]), 1])
    .setEmissiveFactor(new Color(color).multiplyScalar(glow).toArray() as [number, number, number])
    .setMetallicFactor(0.6) // Tints the reflections, which would lie on cloth like a white film.
    .setOcclusionTexture(texture(occlusion, 1))
    .setRoughnessFactor(roughness)
    .setDoubleSided(true)
    .setAlphaMode(translucent ? 'BLEND' : 'OPAQUE')
  return paint ? material.setBaseColorTexture(texture(paint, textureSize)) : material
}

/** One skinned mesh for each piece, all bound to the doll's skeleton. */
export function toGlb(pieces: Piece[]): Promise<Uint8Array> {
  const document = new Document()
  const buffer = document.createBuffer()
  const scene = document.createScene()
  const skin = document.createSkin()
  // The class of the array decides the component type in the file, so callers must pass a typed
  // array; the cast would hide a plain one.
  const accessor = (type: Parameters<Accessor['setType']>[0], array: ArrayLike<number>) =>
    document
      .createAccessor('', buffer)
      .setType(type)
      .setArray(array as TypedArray)

  function addBone({ name, at, children = [] }: Bone, origin = [0, 0, 0]): Node {
    // Bones hold positions from the doll's origin, but a node is placed relative to its parent:
    // the chest at y 22.5 under the pelvis at 18.5 moves up by 4.
    const node = document
      .createNode(name)
      .setTranslation(new Vector3(...at).sub(new Vector3(...origin)).toArray())
    skin.addJoint(node)
    for (const child of children) node.addChild(addBone(child, at))
    return node
  }

  scene.addChild(addBone(skeleton))
  // Bones have no rotation at rest, so moving back by the position is the whole inverse.
  const inverses = bones.flatMap(({ at: [x, y, z] }) => new Matrix4().makeTranslation(-x, -y, -z).toArray())
  skin.setInverseBindMatrices(accessor('MAT4', new Float32Array(inverses)))

  for (const piece of pieces) {
    const { attributes, index } = mergeGeometries(piece.shapes)
    // Merging keeps the order of the shapes, so this list must follow it, with one entry for each
    // vertex.
    const joints = piece.shapes.flatMap(shape =>
      Array<number>(shape.attributes.position.count).fill(boneOf(shape)),
    )
    // A vertex has room for four joints and uses the first: `[3, 5]` becomes 3, 0, 0, 0, 5, 0, 0,
    // 0. The weight 255 is normalized to 1.
    const firstOfFour = (values: number[]) =>
      new Uint8Array(values.length * 4).map((_, at) => (at % 4 ? 0 : values[at / 4]))
    const primitive = document
      .createPrimitive()
      .setIndices(accessor('SCALAR', index!.array))
      .setAttribute('POSITION', accessor('VEC3', attributes.position.array))
      .setAttribute('NORMAL', accessor('VEC3', attributes.normal.array))
      .setAttribute('TEXCOORD_0', accessor('VEC2', attributes.uv.array))
      .setAttribute('JOINTS_0', accessor('VEC4', firstOfFour(joints)))
      .setAttribute('WEIGHTS_0', accessor('VEC4', firstOfFour(joints.map(() => 255))).setNormalized(true))
      .setMaterial(createMaterial(document, piece))
    const mesh = document.createMesh(piece.name).addPrimitive(primitive)
    scene.addChild(document.createNode(piece.name).setMesh(mesh).setSkin(skin))
  }
  document.getRoot().setDefaultScene(scene)
  return new NodeIO().writeBinary(document)
}
