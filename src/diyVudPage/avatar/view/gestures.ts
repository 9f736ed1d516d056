import { MathUtils, type Object3D, Vector2, type Vector3 } from 'three'

const radiansPerPixel = 0.015
const minScale = 0.4
const maxScale = 2.5

/** One finger or the mouse turns the doll; two fingers scale it about `pivot`. Returns the function that ends this. */
export function watchGestures(element: HTMLElement, model: Object3D, pivot: Vector3, onChange: () => void) {
  const pointers = new Map<number, Vector2>()
  /** Stays off after a pinch until a new first finger comes down. */
  let isTurning = false
  let pinch: { distance: number; scale: number; position: Vector3 } | undefined

  function spread() {
    const [one, other] = pointers.values()
    return one.distanceTo(other)
  }

  /** Two fingers on one point have no distance to compare with: their pinch starts when they part. */
  function startPinch() {
    const distance = pointers.size === 2 && spread()
    pinch = distance ? { distance, scale: model.scale.x, position: model.position.clone() } : undefined
  }

  function press({ pointerId, clientX, clientY }: PointerEvent) {
    pointers.set(pointerId, new Vector2(clientX, clientY))
    isTurning = pointers.size === 1
    startPinch()
  }

  function move({ pointerId, clientX, clientY }: PointerEvent) {
    const pointer = pointers.get(pointerId)
    if (!pointer) return
    if (isTurning) model.rotation.y += (clientX - pointer.x) * radiansPerPixel
    pointer.set(clientX, clientY)
    if (pinch) {
      const scale = MathUtils.clamp((pinch.scale * spread()) / pinch.distance, minScale, maxScale)
      model.position.lerpVectors(pivot, pinch.position, scale / pinch.scale)
      model.scale.setScalar(scale)
    } else startPinch()
    if (isTurning || pinch) onChange()
  }

  function lift({ pointerId }: PointerEvent) {
    if (!pointers.delete(pointerId)) return
    isTurning = false
    startPinch()
  }

  const listeners = new AbortController()
  const { signal } = listeners
  element.addEventListener('pointerdown', press, { signal })
  addEventListener('pointermove', move, { signal })
  addEventListener('pointerup', lift, { signal })
  addEventListener('pointercancel', lift, { signal })
  return () => listeners.abort()
}
