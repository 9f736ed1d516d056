import { type PerspectiveCamera, Scene, WebGLRenderer } from 'three'
import { createFrames } from './frames'
import { disposeObject } from './resources'

const maxPixelRatio = 2

/**
 * A transparent WebGL canvas that fills `container`, follows its size and draws only on demand: call `invalidate`
 * after a change, or `animate` for a movement. Throws when the device has no WebGL. Import it only from a module that
 * is loaded on demand.
 */
export function createStage(
  container: HTMLElement,
  camera: PerspectiveCamera,
  { preserveDrawingBuffer = false } = {},
) {
  const renderer = new WebGLRenderer({ antialias: true, alpha: true, preserveDrawingBuffer })
  const canvas = renderer.domElement
  const scene = new Scene()
  const draw = () => renderer.render(scene, camera)
  const frames = createFrames(draw)
  let pageVisible = true
  let disposed = false

  function setSize(width: number, height: number) {
    renderer.setSize(width, height, false)
    camera.aspect = width / height
    camera.updateProjectionMatrix()
    frames.invalidate()
  }

  const observer = new ResizeObserver(() => {
    if (container.clientWidth && container.clientHeight)
      setSize(container.clientWidth, container.clientHeight)
  })
  const updateVisibility = () => frames.setPaused(disposed || !pageVisible || document.hidden)

  renderer.setPixelRatio(Math.min(devicePixelRatio || 1, maxPixelRatio))
  setSize(container.clientWidth || innerWidth, container.clientHeight || innerHeight * 0.6)
  canvas.style.cssText = 'display: block; width: 100%; height: 100%; touch-action: none'
  canvas.addEventListener('webglcontextrestored', frames.invalidate)
  container.replaceChildren(canvas)
  observer.observe(container)
  document.addEventListener('visibilitychange', updateVisibility)

  return {
    renderer,
    scene,
    invalidate: frames.invalidate,
    animate: frames.animate,
    /** For `onPageShow` and `onPageHide`; a hidden document pauses the drawing by itself. */
    setVisible(visible: boolean) {
      pageVisible = visible
      updateVisibility()
    },
    /** Draws at once, also while hidden, and returns a PNG data URL. */
    capture() {
      if (disposed || renderer.getContext().isContextLost()) throw new Error('renderer not ready')
      draw()
      return canvas.toDataURL('image/png')
    },
    /** Frees all that is still in the scene, and the WebGL context: a browser allows only a few at a time. */
    dispose() {
      if (disposed) return
      disposed = true
      updateVisibility()
      observer.disconnect()
      document.removeEventListener('visibilitychange', updateVisibility)
      disposeObject(scene)
      renderer.dispose()
      renderer.forceContextLoss()
      canvas.remove()
    },
  }
}

export type Stage = ReturnType<typeof createStage>
