import { computed, proxyRefs, ref, shallowRef } from 'vue'
import { toFile } from '@/platform/images'

export interface Size {
  width: number
  height: number
}

/** How a picture lies under its frame: how far its middle is from the frame's, and how much it is enlarged. */
export interface Crop {
  x: number
  y: number
  scale: number
}

const mostScale = 4

/** The picture's size on the screen; at scale 1 it just covers the frame. */
export function drawnSize({ width, height }: Size, frame: Size, scale = 1): Size {
  const factor = Math.max(frame.width / width, frame.height / height) * scale
  return { width: width * factor, height: height * factor }
}

/** The nearest place at which the picture covers the frame. */
export function keepCovered(crop: Crop, picture: Size, frame: Size): Crop {
  const scale = Math.min(mostScale, Math.max(1, crop.scale))
  const { width, height } = drawnSize(picture, frame, scale)
  const [right, down] = [(width - frame.width) / 2, (height - frame.height) / 2]
  return {
    x: Math.min(right, Math.max(-right, crop.x)),
    y: Math.min(down, Math.max(-down, crop.y)),
    scale,
  }
}

/** The part of the picture that the frame shows, in the picture's own pixels. */
export function croppedPart(
  { x, y, scale }: Crop,
  picture: Size,
  frame: Size,
): Size & { x: number; y: number } {
  const factor = picture.width / drawnSize(picture, frame, scale).width
  const [width, height] = [frame.width * factor, frame.height * factor]
  return {
    x: (picture.width - width) / 2 - x * factor,
    y: (picture.height - height) / 2 - y * factor,
    width,
    height,
  }
}

/** A picture that fingers, mouse and wheel move and enlarge under a frame of this size in px. */
export function useFrameCrop(frame: Size) {
  const picture = shallowRef<HTMLImageElement>()
  const crop = ref<Crop>({ x: 0, y: 0, scale: 1 })
  const size = computed<Size>(() => {
    const { naturalWidth, naturalHeight } = picture.value ?? {}
    return { width: naturalWidth || 250, height: naturalHeight || 250 }
  })
  /** Where each finger is, from the frame's middle; a lifted one ends the gesture for the others too. */
  const fingers = new Map<number, { x: number; y: number }>()
  let start = { x: 0, y: 0, distance: 0, crop: crop.value }

  function show(image?: HTMLImageElement) {
    picture.value = image
    crop.value = { x: 0, y: 0, scale: 1 }
    fingers.clear()
  }

  /** The point of the picture at `from` goes to `to` while the picture grows. */
  function move(before: Crop, scale: number, from: { x: number; y: number }, to = from) {
    const growth = Math.min(mostScale, Math.max(1, scale)) / before.scale
    const x = to.x - (from.x - before.x) * growth
    const y = to.y - (from.y - before.y) * growth
    crop.value = keepCovered({ x, y, scale: before.scale * growth }, size.value, frame)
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

  return proxyRefs({
    picture,
    show,
    style: computed(() => {
      const { width, height } = drawnSize(size.value, frame)
      const { x, y, scale } = crop.value
      return {
        width: `${width}px`,
        height: `${height}px`,
        transform: `translate(-50%, -50%) translate(${x}px, ${y}px) scale(${scale})`,
      }
    }),
    /** For the area whose middle is the frame's. */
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
    /** What the frame shows, as a PNG file of this size. */
    async cut(output: Size, name: string): Promise<File> {
      const { x, y, width, height } = croppedPart(crop.value, size.value, frame)
      const part = await createImageBitmap(picture.value!, x, y, width, height)
      return toFile(part, output.width, output.height, name, 'image/png')
    },
  })
}
