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
  const { threshold = 8, canPress, canStart, capture, onStart, onMove, onEnd } = options
  const dragging = ref(false)
  let cancel: (() => void) | undefined

  function onPress(press: PointerEvent) {
    if (!press.isPrimary || press.button) return
    cancel?.() // its release got lost
    if (canPress?.(press) === false) return
    let [previous, sample, latest] = [press, press, press]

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
      cancel = undefined
      if (!dragging.value) return
      dragging.value = false
      if (threshold && !cancelled) swallowNextClick()
      onEnd?.(measure(cancelled))
    }

    function onPointer(event: PointerEvent) {
      if (event.pointerId !== press.pointerId) return
      if (event.type === 'pointercancel') return end(true)
      latest = event
      if (event.type === 'pointerup') return end(false)
      if (event.timeStamp - sample.timeStamp >= sampleInterval) [previous, sample] = [sample, event]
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

const pointerEvents = ['pointermove', 'pointerup', 'pointercancel'] as const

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
