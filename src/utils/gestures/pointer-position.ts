import type { Ref } from 'vue'
import { useDrag, type Drag } from '@/shell/drag'

/** Reports a press and its drag as fractions of the element's size; beyond its edges they leave 0 to 1. */
export function usePointerPosition(
  element: Readonly<Ref<HTMLElement | null>>,
  report: (x: number, y: number) => void,
) {
  function onMove({ x, y }: Drag) {
    const { left, top, width, height } = element.value!.getBoundingClientRect()
    if (width && height) report((x - left) / width, (y - top) / height)
  }
  useDrag(element, { threshold: 0, onStart: onMove, onMove })
}
