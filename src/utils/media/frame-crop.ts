import { clamp } from '@vueuse/core'
import { computed, proxyRefs, ref, shallowRef } from 'vue'
import { exportDrawing, renderCanvas, type ExportOptions, type Size } from '@/utils/drawing'

/** The offset of the picture's centre from the frame's in px, and its zoom: at scale 1 it just covers the frame. */
export interface Crop {
  x: number
  y: number
  scale: number
}

const maxScale = 4
const centred: Crop = { x: 0, y: 0, scale: 1 }
const backdropCrop: Crop = { x: 0, y: 0, scale: 1.14 }

export const rotatedSize = ({ width, height }: Size, rotation: number): Size =>
  rotation % 180 ? { width: height, height: width } : { width, height }

/** `fill` makes the picture cover the frame; at `fitZoom` times that, all of it shows. */
export function cropScales(picture: Size, frame: Size) {
  const ratios = [frame.width / picture.width, frame.height / picture.height]
  const fill = Math.max(...ratios)
  return { fill, fitZoom: Math.min(...ratios) / fill }
}

/** The nearest crop at which the picture covers the frame; on an axis where it is too small, it is centred. */
export function keepCovered(crop: Crop, picture: Size, frame: Size, minScale = 1): Crop {
  const scale = clamp(crop.scale, minScale, maxScale)
  const factor = cropScales(picture, frame).fill * scale
  const right = Math.max(0, (picture.width * factor - frame.width) / 2)
  const down = Math.max(0, (picture.height * factor - frame.height) / 2)
  return { x: clamp(crop.x, -right, right), y: clamp(crop.y, -down, down), scale }
}

type Painter = (context: CanvasRenderingContext2D) => void

/** Blurs by overlaying 25 shifted copies, since iOS has no canvas filters. The low resolution merges them. */
function blurred(frame: Size, paint: Painter): HTMLCanvasElement {
  const step = Math.max(8, 0.035 * Math.min(frame.width, frame.height)) / 2
  const { width, height } = frame
  return renderCanvas(frame, 1 / step, context => {
    context.fillStyle = '#17151a'
    context.fillRect(0, 0, width, height)
    for (let copy = 0; copy < 25; copy++) {
      context.save()
      context.globalAlpha = 0.13
      context.translate(((copy % 5) - 2) * step, (Math.floor(copy / 5) - 2) * step)
      paint(context)
      context.restore()
    }
    context.fillStyle = 'rgba(23, 21, 26, 0.12)'
    context.fillRect(0, 0, width, height)
  })
}

/**
 * A picture that fingers, mouse and wheel move and zoom under a frame of this size in px. With `zoomOut` it can
 * shrink until all of it shows, over a blurred copy of itself.
 */
export function useFrameCrop(frame: Size, { zoomOut = false } = {}) {
  const picture = shallowRef<HTMLImageElement>()
  const crop = shallowRef(centred)
  /** Clockwise, in degrees. */
  const rotation = ref(0)
  const natural = computed<Size>(() => {
    const { naturalWidth, naturalHeight } = picture.value ?? {}
    return { width: naturalWidth || 250, height: naturalHeight || 250 }
  })
  const size = computed(() => rotatedSize(natural.value, rotation.value))
  const scales = computed(() => cropScales(size.value, frame))
  const hasBackdrop = computed(() => crop.value.scale < 0.9999)
  /** Finger positions relative to the frame's centre; lifting one ends the gesture for all. */
  const fingers = new Map<number, { x: number; y: number }>()
  let start = { x: 0, y: 0, distance: 0, crop: crop.value }

  function turnTo(degrees: number) {
    rotation.value = degrees % 360
    crop.value = centred
    fingers.clear()
  }

  /** Zooms so that the picture's point at `from` moves to `to`. */
  function move(before: Crop, scale: number, from: { x: number; y: number }, to = from) {
    const minScale = zoomOut ? scales.value.fitZoom : 1
    const growth = clamp(scale, minScale, maxScale) / before.scale
    const x = to.x - (from.x - before.x) * growth
    const y = to.y - (from.y - before.y) * growth
    crop.value = keepCovered({ x, y, scale: before.scale * growth }, size.value, frame, minScale)
  }

  function place({ currentTarget, clientX, clientY }: MouseEvent) {
    const { left, top, width, height } = (currentTarget as Element).getBoundingClientRect()
    return { x: clientX - left - width / 2, y: clientY - top - height / 2 }
  }

  function grip() {
    const [one, other = one] = fingers.values()
    return {
      x: (one.x + other.x) / 2,
      y: (one.y + other.y) / 2,
      distance: Math.hypot(one.x - other.x, one.y - other.y),
    }
  }

  /** At scale 1, before the rotation. */
  const drawnSize = (): Size => ({
    width: natural.value.width * scales.value.fill,
    height: natural.value.height * scales.value.fill,
  })

  function styleAt({ x, y, scale }: Crop) {
    const { width, height } = drawnSize()
    return {
      width: `${width}px`,
      height: `${height}px`,
      transform: `translate(-50%, -50%) translate(${x}px, ${y}px) rotate(${rotation.value}deg) scale(${scale})`,
    }
  }

  function paintAt(context: CanvasRenderingContext2D, { x, y, scale }: Crop) {
    const { width, height } = drawnSize()
    context.translate(frame.width / 2 + x, frame.height / 2 + y)
    context.rotate((rotation.value * Math.PI) / 180)
    context.scale(scale, scale)
    context.drawImage(picture.value!, -width / 2, -height / 2, width, height)
  }

  return proxyRefs({
    picture,
    show(image?: HTMLImageElement) {
      picture.value = image
      turnTo(0)
    },
    reset: () => turnTo(0),
    rotate: () => turnTo(rotation.value + 90),
    zoomBy: (factor: number) => move(crop.value, crop.value.scale * factor, centred),
    /** For an element whose top left corner lies at the frame's centre. */
    style: computed(() => styleAt(crop.value)),
    /** The same for the blurred copy, while there is one. */
    backdropStyle: computed(() => (hasBackdrop.value ? styleAt(backdropCrop) : undefined)),
    /** Listeners for an area that has the same centre as the frame. */
    gestures: {
      pointerdown(event: PointerEvent) {
        ;(event.currentTarget as Element).setPointerCapture(event.pointerId)
        fingers.set(event.pointerId, place(event))
        start = { ...grip(), crop: crop.value }
      },
      pointermove(event: PointerEvent) {
        if (!fingers.has(event.pointerId)) return
        fingers.set(event.pointerId, place(event))
        const now = grip()
        const growth = start.distance ? now.distance / start.distance : 1
        move(start.crop, start.crop.scale * growth, start, now)
      },
      pointerup: () => fingers.clear(),
      pointercancel: () => fingers.clear(),
      wheel(event: WheelEvent) {
        event.preventDefault()
        move(crop.value, crop.value.scale * (event.deltaY > 0 ? 0.92 : 1.08), place(event))
      },
    },
    /**
     * What the frame shows, drawn from the picture's own pixels into a file of this size. The file is transparent
     * outside any of the `outlines`, whose px count from the frame's top left corner.
     */
    cut(output: Size, options: Omit<ExportOptions, 'scale'>, outlines: Path2D[] = []): Promise<File> {
      const paint: Painter = context => {
        context.scale(output.width / frame.width, output.height / frame.height)
        for (const outline of outlines) context.clip(outline)
        if (hasBackdrop.value) {
          const backdrop = blurred(frame, context => paintAt(context, backdropCrop))
          context.drawImage(backdrop, 0, 0, frame.width, frame.height)
        }
        paintAt(context, crop.value)
      }
      return exportDrawing({ ...output, shapes: [{ kind: 'custom', paint }] }, options)
    },
  })
}
