import { clamp, useEventListener } from '@vueuse/core'
import type { Ref } from 'vue'
import { useDrag, type Drag } from '@/shell/drag'
import type { Editor } from './editor'
import { clampHighlight, type Effects } from './effects'
import { rotationTowards } from './placement'

type Elements = Record<'stage' | 'handle' | 'marker', Readonly<Ref<HTMLElement | null>>>

const distance = ({ 0: one, 1: other }: TouchList) =>
  Math.hypot(one.clientX - other.clientX, one.clientY - other.clientY)

/** Drag and pinch on the stage, the rotation handle and the highlight marker. One px is one eye unit. */
export function useStageGestures({ stage, handle, marker }: Elements, editor: Editor, effects: Effects) {
  /** The eye at the press. A second finger ends the drag for good, also when it is lifted first. */
  let dragStart: { x: number; y: number } | undefined
  let pinchStart: { distance: number; scale: number } | undefined

  useDrag(stage, {
    threshold: 0,
    onStart: () => (dragStart = editor.current),
    onMove: ({ deltaX, deltaY }) =>
      dragStart && editor.place({ x: dragStart.x + deltaX, y: dragStart.y + deltaY }),
  })

  useEventListener(stage, 'touchstart', ({ touches }) => {
    if (touches.length < 2) return
    dragStart = undefined
    pinchStart = { distance: distance(touches), scale: editor.current.scale }
  })
  useEventListener(stage, 'touchmove', ({ touches }) => {
    if (touches.length < 2 || !pinchStart?.distance) return
    // Fingers that meet must not give 0, which stands for the default scale.
    editor.place({ scale: (pinchStart.scale * Math.max(1, distance(touches))) / pinchStart.distance })
  })
  useEventListener(stage, ['touchend', 'touchcancel'], () => (pinchStart = undefined))
  // A pinch on a touchpad comes as small steps of the wheel with Ctrl; the larger steps of a mouse are limited.
  // Without Ctrl, the wheel scrolls the page.
  useEventListener(stage, 'wheel', event => {
    if (!event.ctrlKey) return
    event.preventDefault()
    editor.place({ scale: editor.current.scale * Math.exp(-clamp(event.deltaY, -20, 20) / 100) })
  })

  /** Reports the pointer's offset from the stage's centre. */
  function follow(element: Elements['stage'], apply: (x: number, y: number) => void) {
    function onMove({ x, y }: Drag) {
      const { left, top, width, height } = stage.value!.getBoundingClientRect()
      if (dragStart) apply(x - left - width / 2, y - top - height / 2)
    }
    function onStart(drag: Drag) {
      dragStart = editor.current
      onMove(drag)
    }
    useDrag(element, { threshold: 0, onStart, onMove })
  }

  follow(handle, (x, y) => editor.update({ rotation: rotationTowards(x, y) }))
  follow(marker, (x, y) => (effects.highlight.pos = clampHighlight({ x, y })))
}
