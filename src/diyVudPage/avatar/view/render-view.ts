import { ACESFilmicToneMapping, PerspectiveCamera } from 'three'
import { createStage } from '@/utils/three/stage'
import { createFocus, getAutoViewport } from './camera'
import type { AvatarPartSpec } from './commands'
import { composeMaskedTexture } from './compositor'
import { createDoll } from './doll'
import { watchGestures } from './gestures'
import { TextureImageCache } from './image-cache'
import { createEnvironment, createStudioLights } from './lighting'
import { loadModel } from './load-model'
import { setEnvironment } from './materials'

const maxTextureSide = 2048

/** Puts renderer, lights, camera and doll together in `container`. This module brings `three` with it. */
export function createRenderView(container: HTMLElement) {
  const camera = new PerspectiveCamera(45, 1, 0.1, 5000)
  const stage = createStage(container, camera, { preserveDrawingBuffer: true })
  const { renderer, scene } = stage
  const images = new TextureImageCache()
  const maxSide = Math.min(maxTextureSide, renderer.capabilities.maxTextureSize)
  const doll = createDoll({ loadAsync: loadModel }, (layers, fill) =>
    composeMaskedTexture(images, layers, fill, maxSide),
  )
  const focus = createFocus(camera, doll, stage.animate)
  const stopGestures = watchGestures(container, doll.model, focus.pivot, stage.invalidate)
  let environment = createEnvironment(renderer)

  renderer.setClearColor('#EDE6DD', 0)
  renderer.toneMapping = ACESFilmicToneMapping
  renderer.toneMappingExposure = 1.08
  camera.position.set(0, 100, 300)
  camera.add(createStudioLights())
  scene.add(camera, doll.model)
  scene.onBeforeRender = () => setEnvironment(doll.model, environment?.texture ?? null)
  // The environment map exists only on the GPU, so it is lost with the context.
  renderer.domElement.addEventListener(
    'webglcontextrestored',
    () => (environment = createEnvironment(renderer)),
  )

  return {
    doll,
    focus,
    stage,
    initModel(parts: AvatarPartSpec[]) {
      focus.stop()
      return doll.init(parts, () => focus.focusOn(getAutoViewport(doll.parts)))
    },
    /** Ends every command, also a failed one. */
    refresh() {
      doll.releaseUnusedTextures()
      stage.invalidate()
    },
    dispose() {
      stopGestures()
      doll.dispose()
      images.clear()
      environment?.dispose()
      stage.dispose()
    },
  }
}

export type RenderView = ReturnType<typeof createRenderView>
