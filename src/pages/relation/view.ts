import { clamp, useIntervalFn, usePreferredReducedMotion } from '@vueuse/core'
import { proxyRefs, reactive, ref, watchEffect } from 'vue'
import { useLayerBack } from '@/components/ui/modal'
import { readStorage, writeStorage } from '@/platform/storage'
import type { Drag } from '@/shell/drag'
import { onPageHide, onPageShow } from '@/shell/pages'
import { showToast } from '@/shell/toast'
import { roundToHundredths } from './model'
import { texts } from './texts'

const modeKey = 'relationGraphMode3d'
const degreesPerPixel = 0.4

/** How the graph is looked at: zoom, orientation, and the 3D view with its angles. */
export function useView() {
  const zoom = ref(1)
  const landscape = ref(false)
  const mode3d = ref(String(readStorage(modeKey)) === '1')
  const autoRotate = ref(usePreferredReducedMotion().value !== 'reduce')
  const angles = reactive({ yaw: -26, pitch: -16 })
  const orbitStart = ref<typeof angles>()
  const shown = ref(false)

  const rotation = useIntervalFn(() => (angles.yaw = (angles.yaw + 0.35) % 360), 40, { immediate: false })
  watchEffect(() =>
    mode3d.value && autoRotate.value && shown.value && !orbitStart.value
      ? rotation.resume()
      : rotation.pause(),
  )
  onPageShow(() => (shown.value = true))
  onPageHide(() => (shown.value = false))
  useLayerBack(
    () => landscape.value,
    () => (landscape.value = false),
  )

  return proxyRefs({
    zoom,
    landscape,
    mode3d,
    autoRotate,
    angles,
    /** Of the canvas, before any turn or zoom. */
    size: reactive({ width: 0, height: 0 }),
    zoomBy: (step: number) => (zoom.value = roundToHundredths(clamp(zoom.value + step, 0.7, 1.45))),
    toggleMode3d() {
      mode3d.value = !mode3d.value
      writeStorage(modeKey, mode3d.value ? '1' : '0')
      if (mode3d.value) showToast(texts.tools.orbitHint)
    },
    orbit: {
      onStart: () => (orbitStart.value = { ...angles }),
      onMove({ deltaX, deltaY }: Drag) {
        const [across, down] = landscape.value ? [deltaY, -deltaX] : [deltaX, deltaY]
        angles.yaw = orbitStart.value!.yaw + degreesPerPixel * across
        angles.pitch = clamp(orbitStart.value!.pitch - degreesPerPixel * down, -72, 72)
      },
      onEnd: () => (orbitStart.value = undefined),
    },
  })
}
