import { readonly, ref, toValue, watch, type MaybeRefOrGetter } from 'vue'

export interface Drag {
  /** Client coordinates of the pointer. */
  x: number
  y: number
  /** Distance from the press; positive to the right and down. */
  deltaX: number
  deltaY: number
  /** Horizontal speed in px per ms. */
  velocityX: number
  /** The system took the pointer, or the element went away. */
  cancelled: boolean
}

interface DragOptions {
  /** The drag starts once the pointer has moved this far along either axis; with 0, at the press. */
  threshold?: number
  /** Asked at the press. */
  canPress?: (event: PointerEvent) => boolean
  /** Asked once, at the threshold; false leaves the gesture to scrolling or to a draggable ancestor. */
  canStart?: (drag: Drag) => boolean
  /** Comes before the draggable elements inside it. */
  capture?: boolean
  /** Goes on when the browser takes the touch for scrolling, which nothing can prevent while an area glides. */
  outlastsScrolling?: boolean
  onStart?: (drag: Drag) => void
  onMove?: (drag: Drag) => void
  /** Follows every `onStart`. */
  onEnd?: (drag: Drag) => void
}

const sampleInterval = 16

/** Presses that a drag has taken; nested draggable elements never move together. */
const taken = new WeakSet<PointerEvent>()

/**
 * Follows one finger or the main mouse button from a press on `target`, wherever it goes. While it drags nothing
 * scrolls, and its release is not a click. Give the element `touch-action: none`, or `pan-y` for a horizontal drag.
 */
export function useDrag(target: MaybeRefOrGetter<HTMLElement | null | undefined>, options: DragOptions) {
  const { threshold = 8, canPress, canStart, capture, outlastsScrolling, onStart, onMove, onEnd } = options
  const dragging = ref(false)
  let cancel: (() => void) | undefined

  function onPress(press: PointerEvent) {
    if (!press.isPrimary || press.button) return
    cancel?.() // its release got lost
    if (canPress?.(press) === false) return
    let [previous, sample, latest]: Point[] = [press, press, press]
    const touched = press.target as HTMLElement

    const measure = (cancelled = false): Drag => ({
      x: latest.clientX,
      y: latest.clientY,
      deltaX: latest.clientX - press.clientX,
      deltaY: latest.clientY - press.clientY,
      velocityX: (latest.clientX - previous.clientX) / Math.max(1, latest.timeStamp - previous.timeStamp),
      cancelled,
    })

    function start() {
      if (taken.has(press) || canStart?.(measure()) === false) return end(true)
      taken.add(press)
      dragging.value = true
      onStart?.(measure())
    }

    function end(cancelled: boolean) {
      for (const name of pointerEvents) removeEventListener(name, onPointer, true)
      for (const name of touchEvents) touched.removeEventListener(name, onTouch)
      cancel = undefined
      if (!dragging.value) return
      dragging.value = false
      if (threshold && !cancelled) swallowNextClick()
      onEnd?.(measure(cancelled))
    }

    function onPointer(event: PointerEvent) {
      if (event.pointerId !== press.pointerId) return
      if (event.type !== 'pointercancel') return follow(event, event.type === 'pointerup')
      if (!outlastsScrolling || !dragging.value) return end(true)
      // From now on, only touch events report the finger. They reach the element even if it is removed meanwhile.
      for (const name of touchEvents) touched.addEventListener(name, onTouch)
    }

    function onTouch({ type, touches, changedTouches: [{ clientX, clientY }], timeStamp }: TouchEvent) {
      if (type === 'touchcancel' || touches.length > 1) return end(true)
      follow({ clientX, clientY, timeStamp }, type === 'touchend')
    }

    function follow(point: Point, released: boolean) {
      latest = point
      if (released) return end(false)
      if (point.timeStamp - sample.timeStamp >= sampleInterval) [previous, sample] = [sample, point]
      const drag = measure()
      if (!dragging.value && Math.max(Math.abs(drag.deltaX), Math.abs(drag.deltaY)) >= threshold) start()
      if (dragging.value) onMove?.(drag)
    }

    for (const name of pointerEvents) addEventListener(name, onPointer, true)
    cancel = () => end(true)
    if (!threshold) start()
  }

  function preventScrolling(event: Event) {
    if (dragging.value && event.cancelable) event.preventDefault()
  }
  /** The browser's own dragging of a picture or link would cancel the pointer. */
  function preventNativeDrag(event: Event) {
    if (cancel) event.preventDefault()
  }

  watch(
    () => toValue(target),
    (element, _, onCleanup) => {
      if (!element) return
      element.addEventListener('pointerdown', onPress, capture)
      // Not added at the press: iOS ignores `preventDefault` in a listener that is younger than the touch.
      element.addEventListener('touchmove', preventScrolling, { passive: false })
      element.addEventListener('dragstart', preventNativeDrag)
      onCleanup(() => {
        element.removeEventListener('pointerdown', onPress, capture)
        element.removeEventListener('touchmove', preventScrolling)
        element.removeEventListener('dragstart', preventNativeDrag)
        cancel?.()
      })
    },
    { immediate: true, flush: 'post' },
  )

  return { dragging: readonly(dragging), cancel: () => cancel?.() }
}

type Point = Pick<PointerEvent, 'clientX' | 'clientY' | 'timeStamp'>

const pointerEvents = ['pointermove', 'pointerup', 'pointercancel'] as const
const touchEvents = ['touchmove', 'touchend', 'touchcancel'] as const

/** The release of the current press clicks nothing, wherever it happens. */
export function swallowNextClick() {
  const names = ['click', 'pointerdown', 'keydown']
  function onEvent(event: Event) {
    for (const name of names) removeEventListener(name, onEvent, true)
    if (event.type !== 'click') return
    event.stopPropagation()
    event.preventDefault()
  }
  for (const name of names) addEventListener(name, onEvent, true)
}
