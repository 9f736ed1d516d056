import type { Live2dApplication, Live2dModel, Live2dRuntime } from '@/platform/live2d'

/** A texture beyond the GPU's limit would be drawn black, so it is replaced by a smaller copy. */
export function capOversizeTextures(runtime: Live2dRuntime, app: Live2dApplication, model: Live2dModel) {
  const { gl } = app.renderer
  if (!gl || !runtime.CanvasResource) return
  const limit = gl.getParameter(gl.MAX_TEXTURE_SIZE) as number
  for (const [index, { baseTexture }] of model.textures.entries()) {
    const { realWidth, realHeight, resource } = baseTexture
    const factor = limit / Math.max(realWidth, realHeight)
    if (factor >= 1 || !resource) continue
    const canvas = document.createElement('canvas')
    const width = (canvas.width = Math.max(1, Math.floor(realWidth * factor)))
    const height = (canvas.height = Math.max(1, Math.floor(realHeight * factor)))
    canvas.getContext('2d')!.drawImage(resource.source, 0, 0, width, height)
    const smaller = new runtime.CanvasResource(canvas)
    baseTexture.resource = null // a texture takes a resource only while it has none
    baseTexture.setResource(smaller)
    baseTexture.update()
    resource.destroy()
    console.warn(
      `[live2d] texture ${index}: ${realWidth}×${realHeight} exceeds ${limit}, now ${width}×${height}`,
    )
  }
}
