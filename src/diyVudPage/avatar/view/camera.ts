import { Box3, MathUtils, type Object3D, type PerspectiveCamera, Vector3 } from 'three'
import type { Stage } from '@/utils/three/stage'
import type { Viewport } from './commands'

type Parts = ReadonlyMap<string, Object3D>

/** `lookAt` is a share of the framed box's height; the ratios are the shares of the view that the box may take. */
const faceFraming = { lookAt: 0.6, widthRatio: 0.42, heightRatio: 0.5, depthPadding: 1.55 }
const bodyFraming = { lookAt: 0.66, widthRatio: 0.68, heightRatio: 0.72, depthPadding: 1.28 }
const minDistance = 2
const moveMs = 400

/** Without the parts of a broken model, whose box is not finite. */
function boxOf(parts: Iterable<Object3D>): Box3 {
  const whole = new Box3()
  for (const part of parts) {
    const box = new Box3().setFromObject(part)
    if ([...box.min, ...box.max].every(Number.isFinite)) whole.union(box)
  }
  return whole
}

/** All parts of the head, else the top fifth of the doll. */
function getHeadBox(model: Object3D, parts: Parts): Box3 {
  const head = boxOf([...parts].flatMap(([slotKey, part]) => (/^头部(-|$)/.test(slotKey) ? part : [])))
  if (!head.isEmpty()) return head
  const whole = boxOf(model.children)
  whole.min.y = MathUtils.lerp(whole.max.y, whole.min.y, 0.2)
  return whole
}

function getFitDistance(camera: PerspectiveCamera, box: Box3, framing: typeof faceFraming): number {
  const size = box.getSize(new Vector3())
  const heightPerDistance = 2 * Math.tan(MathUtils.degToRad(camera.fov) / 2)
  return Math.max(
    size.y / (heightPerDistance * framing.heightRatio),
    size.x / (heightPerDistance * camera.aspect * framing.widthRatio),
    size.z * framing.depthPadding,
    minDistance,
  )
}

export const getAutoViewport = (parts: Parts): Viewport =>
  [...parts.keys()].some(slotKey => slotKey.includes('素体')) ? '身体' : '脸部'

/** Moves the camera between the view of the face and that of the whole doll. */
export function createFocus(
  camera: PerspectiveCamera,
  { model, parts }: { model: Object3D; parts: Parts },
  animate: Stage['animate'],
) {
  /** The point that the camera looks at after the last focus; a pinch scales the doll about it. */
  const pivot = new Vector3()
  let stopMove = () => {}

  function moveCamera(to: Vector3, target: Vector3) {
    const start = performance.now()
    const from = camera.position.clone()
    const fromTarget = camera.getWorldDirection(new Vector3()).add(from)
    stopMove()
    stopMove = animate(now => {
      const progress = Math.min((now - start) / moveMs, 1)
      const eased = 1 - (1 - progress) ** 3
      camera.position.lerpVectors(from, to, eased)
      camera.lookAt(fromTarget.clone().lerp(target, eased))
      return progress < 1
    })
  }

  return {
    pivot,
    stop: () => stopMove(),
    focusOn(viewport: Viewport) {
      // The box of a skinned mesh comes from its bones, which may not have been drawn yet.
      model.updateMatrixWorld(true)
      const whole = boxOf(model.children)
      if (whole.isEmpty()) return
      const isFace = viewport === '脸部'
      const framing = isFace ? faceFraming : bodyFraming
      const body = boxOf([parts.get('素体') ?? model])
      const box = isFace ? getHeadBox(model, parts) : body.isEmpty() ? whole : body
      const distance = getFitDistance(camera, isFace ? box : whole, framing)
      box.getCenter(pivot).setY(MathUtils.lerp(box.min.y, box.max.y, framing.lookAt))
      moveCamera(pivot.clone().setZ(distance), pivot.clone())
    },
  }
}
