import type { Swipe } from '../contract'
import type { Orbit } from './orbit'

const tapRadius = 8
/** A flick turns on by as much as the finger would have moved in this many ms. */
const coastTime = 220

interface GestureHandlers {
  onChange: () => void
  onTap: (clientX: number, clientY: number) => void
  onSwipe: (swipe: Swipe) => void
}

/** One finger turns, two fingers or the wheel zoom, a tap picks. The listeners end with the canvas. */
export function addGestures(
  canvas: HTMLElement,
  orbit: Orbit,
  { onChange, onTap, onSwipe }: GestureHandlers,
) {
  const pointers = new Map<number, PointerEvent>()
  /** Forgotten when a second finger joins. */
  let press: PointerEvent | undefined
  let hasMoved = false
  let velocityX = 0

  const gap = (a: PointerEvent, b: PointerEvent) => Math.hypot(a.clientX - b.clientX, a.clientY - b.clientY)

  canvas.addEventListener('pointerdown', event => {
    if (event.button) return
    if (event.isPrimary) pointers.clear()
    press = pointers.size ? undefined : event
    hasMoved = !press
    pointers.set(event.pointerId, event)
    canvas.setPointerCapture(event.pointerId)
    orbit.hold(true)
  })

  canvas.addEventListener('pointermove', event => {
    const before = pointers.get(event.pointerId)
    if (!before) return
    hasMoved ||= gap(event, press!) > tapRadius
    if (!hasMoved) return
    pointers.set(event.pointerId, event)
    const other = [...pointers.values()].find(pointer => pointer !== event)
    const deltaX = event.clientX - before.clientX
    velocityX = deltaX / Math.max(8, event.timeStamp - before.timeStamp)
    if (other) orbit.zoomBy(gap(event, other) / Math.max(1, gap(before, other)))
    else orbit.turnBy(deltaX, event.clientY - before.clientY)
    onChange()
  })

  function release(event: PointerEvent) {
    const last = pointers.get(event.pointerId)
    pointers.delete(event.pointerId)
    orbit.hold(pointers.size > 0)
    if (!last || !press || !hasMoved || event.type === 'pointercancel') return
    if (event.timeStamp - last.timeStamp < 80) orbit.coast(velocityX * coastTime)
    const [startX, startY, endX, endY] = [press.clientX, press.clientY, event.clientX, event.clientY]
    if (event.pointerType === 'touch' && Math.abs(endX - startX) > Math.abs(endY - startY))
      onSwipe({ startX, startY, endX, endY, viewportWidth: canvas.clientWidth })
  }
  canvas.addEventListener('pointerup', release)
  canvas.addEventListener('pointercancel', release)

  // Not at the release: the click that follows it would close the popup that the tap opens.
  canvas.addEventListener('click', event => hasMoved || onTap(event.clientX, event.clientY))

  canvas.addEventListener(
    'wheel',
    event => {
      event.preventDefault()
      orbit.zoomBy(Math.exp(-event.deltaY / 600))
      onChange()
    },
    { passive: false },
  )
}
