import { clamp } from '@vueuse/core'
import { computed, proxyRefs, ref, shallowRef } from 'vue'
import type { Point, Size } from '@/utils/drawing'

const minStep = 2

/** A ring that a finger traces, in px from the frame's top left corner. */
export function createLasso(frame: Size) {
  const points = shallowRef<Point[]>([])
  const drawing = ref(false)
  const inFrame = ([x, y]: Point): Point => [clamp(x, 0, frame.width), clamp(y, 0, frame.height)]

  return proxyRefs({
    points,
    isClosed: computed(() => !drawing.value && points.value.length >= 3),
    start(at: Point) {
      points.value = [inFrame(at)]
      drawing.value = true
    },
    extend(to: Point) {
      if (!drawing.value) return
      const [x, y] = inFrame(to)
      const [lastX, lastY] = points.value.at(-1)!
      if (Math.abs(x - lastX) + Math.abs(y - lastY) >= minStep) points.value = [...points.value, [x, y]]
    },
    end() {
      drawing.value = false
    },
    clear() {
      points.value = []
      drawing.value = false
    },
  })
}
