import { clamp } from '@vueuse/core'
import { proxyRefs, ref, shallowRef } from 'vue'
import type { Size } from '@/utils/drawing'

/** In px from the stage's centre, along the viewer's own axes. */
export interface StagePoint {
  x: number
  y: number
}

interface ZoomOptions {
  stage: () => Size
  /** The picture's height by its width. */
  ratio: () => number
  onSwipe: (step: 1 | -1) => void
}

const atRest = { x: 0, y: 0, scale: 1 }
const limitScale = (scale: number) => clamp(scale, 1, 4)

const gripOf = ([one, other = one]: StagePoint[]) => ({
  x: (one.x + other.x) / 2,
  y: (one.y + other.y) / 2,
  distance: Math.hypot(one.x - other.x, one.y - other.y),
})

/** Two fingers zoom a fitted picture about their midpoint. One finger moves it or, at normal size, swipes to the next. */
export function createZoom({ stage, ratio, onSwipe }: ZoomOptions) {
  const transform = shallowRef(atRest)
  const touched = ref(false)
  let gesture: { from: ReturnType<typeof gripOf>; to: StagePoint; start: typeof atRest } | undefined

  /** The picture's edges never come further in than they are at normal size. */
  function apply({ x, y, scale } = transform.value) {
    const { width, height } = stage()
    const fittedWidth = Math.min(width, height / ratio())
    const right = Math.max(0, (fittedWidth * scale - width) / 2)
    const down = Math.max(0, (fittedWidth * ratio() * scale - height) / 2)
    transform.value = { x: clamp(x, -right, right) || 0, y: clamp(y, -down, down) || 0, scale }
  }

  /** Starts anew with the fingers that are down, so that a finger that lands or lifts moves nothing. */
  function hold(points: StagePoint[]) {
    touched.value = points.length > 0
    gesture = touched.value ? { from: gripOf(points), to: gripOf(points), start: transform.value } : undefined
  }

  function move(points: StagePoint[]) {
    if (!gesture) return
    const { from, start } = gesture
    const to = (gesture.to = gripOf(points))
    const scale = from.distance ? limitScale((start.scale * to.distance) / from.distance) : start.scale
    const growth = scale / start.scale
    apply({ x: to.x - (from.x - start.x) * growth, y: to.y - (from.y - start.y) * growth, scale })
  }

  function lift(remaining: StagePoint[]) {
    const ended = gesture
    hold(remaining)
    if (!ended || remaining.length || ended.start.scale > 1.001) return
    const [deltaX, deltaY] = [ended.to.x - ended.from.x, ended.to.y - ended.from.y]
    const isFar = Math.abs(deltaX) >= clamp(0.12 * stage().width, 42, 72)
    if (isFar && Math.abs(deltaX) > Math.abs(deltaY)) onSwipe(deltaX < 0 ? 1 : -1)
  }

  return proxyRefs({
    transform,
    touched,
    hold,
    move,
    lift,
    /** After the stage or the picture has changed its size. */
    constrain: () => apply(),
    reset() {
      transform.value = atRest
      hold([])
    },
  })
}
