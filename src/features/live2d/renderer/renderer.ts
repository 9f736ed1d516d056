import { useResizeObserver } from '@vueuse/core'
import { effectScope, onScopeDispose, type EffectScope } from 'vue'
import { loadLive2dRuntime, type Live2dApplication, type Live2dModel } from '@/platform/live2d'
import { expressionEntries, type Live2dManifest } from '../manifest'
import { normalizeTransform, type Live2dTransform } from '../transform'
import { createAnimation } from './animation'
import { resolveMotionTarget, type MotionTarget } from './motions'
import { live2dMoodPresets, live2dPosePresets, type Preset } from './presets'
import { capOversizeTextures } from './textures'
import { bindGestures, bindTouchReactive } from './touch'

interface Callbacks {
  onRenderReady(): void
  onRenderError(error: unknown): void
  onTransform(transform: Live2dTransform): void
}

interface LoadRequest {
  host: HTMLElement
  modelUrl: string
  manifest: Live2dManifest
  interactive?: boolean
  touchReactive?: boolean
}

const allParts = { children: true, texture: true, baseTexture: true }

/** A broken expression, motion or texture must not take the stage down, whether it throws or rejects. */
function guarded(call: () => unknown) {
  try {
    const result = call()
    if (result instanceof Promise) result.catch(() => {})
  } catch {
    // The model stays as it is.
  }
}

/** Draws one model at a time. Mood, pose, placement, speaking and pause are kept for a model that loads later. */
export function createLive2dRenderer({ onRenderReady, onRenderError, onTransform }: Callbacks) {
  /** Holds all that the latest load has made. An older load finds its own scope stopped. */
  let scope: EffectScope | undefined
  let shown: (LoadRequest & { app: Live2dApplication; model: Live2dModel; forcePriority: number }) | undefined
  let fit = { width: 0, height: 0, modelWidth: 1, modelHeight: 1, baseScale: 1 }
  let transform = normalizeTransform()
  let mood = 'idle'
  let pose = 'idle'
  let isActive = true
  const animation = createAnimation(blend)

  function blend(values: Preset, weight: number) {
    for (const [id, value] of Object.entries(values))
      guarded(() => shown?.model.internalModel.coreModel.setParameterValueById(id, value, weight))
  }

  async function load(request: LoadRequest) {
    dispose()
    const own = (scope = effectScope(true))
    try {
      const runtime = await loadLive2dRuntime()
      if (!own.active) return
      const model = await runtime.live2d.Live2DModel.from(request.modelUrl, { autoInteract: false })
      const releaseModel = () => guarded(() => model.destroy(allParts))
      if (!own.active) return releaseModel()
      own.run(() => {
        onScopeDispose(releaseModel)
        const app = new runtime.Application({
          backgroundAlpha: 0,
          antialias: false,
          autoDensity: true,
          preserveDrawingBuffer: false,
          resolution: Math.min(devicePixelRatio || 1, 2),
          resizeTo: request.host,
        })
        onScopeDispose(() => {
          guarded(() => app.ticker.remove(animation.tick))
          guarded(() => app.destroy(true, allParts))
          request.host.replaceChildren()
        })
        guarded(() => capOversizeTextures(runtime, app, model))
        shown = { ...request, app, model, forcePriority: runtime.live2d.MotionPriority?.FORCE ?? 3 }
        start(shown)
      })
    } catch (error) {
      if (!own.active) return
      dispose()
      return onRenderError(error)
    }
    onRenderReady()
  }

  function start({ host, app, model, interactive, touchReactive }: NonNullable<typeof shown>) {
    app.view.classList.add('live2d-canvas')
    host.append(app.view)
    model.anchor.set(0.5, 0.5)
    app.stage.addChild(model)
    fitModel()
    useResizeObserver(host, fitModel)
    setMood(mood)
    setPose(pose)
    app.ticker.maxFPS = 30
    app.ticker.add(animation.tick)
    setActive(isActive)
    if (interactive)
      bindGestures(host, {
        read: () => transform,
        write: setTransform,
        shownSize,
        onEnd: () => onTransform(transform),
      })
    else if (touchReactive) bindTouchReactive(host, animation)
  }

  function dispose() {
    shown = undefined
    scope?.stop()
    animation.release()
  }

  function fitModel() {
    if (!shown) return
    const { clientWidth: width, clientHeight: height } = shown.host
    if (!width || !height) return // fitted when the host gets a size
    shown.app.renderer.resize(width, height)
    const bounds = shown.model.getLocalBounds()
    const [modelWidth, modelHeight] = [bounds.width, bounds.height].map(length => Math.max(1, length || 1))
    const baseScale = Math.min((0.84 * width) / modelWidth, (0.9 * height) / modelHeight)
    fit = { width, height, modelWidth, modelHeight, baseScale }
    setTransform(transform)
    guarded(() => shown?.app.render()) // resizing clears the canvas
  }

  function shownSize() {
    const scale = fit.baseScale * transform.scale
    return { scale, width: fit.modelWidth * scale, height: fit.modelHeight * scale }
  }

  function setTransform(value: unknown) {
    transform = normalizeTransform(value)
    if (!shown) return
    const { scale, width, height } = shownSize()
    shown.model.scale.set(scale)
    shown.model.x = fit.width / 2 + transform.x * width
    shown.model.y = fit.height / 2 + transform.y * height
  }

  function setMood(value: string) {
    mood = value
    if (!shown) return
    if (expressionEntries(shown.manifest).some(({ name }) => name === mood)) playExpression(mood)
    blend({ ...live2dMoodPresets.idle, ...live2dMoodPresets[mood] }, 0.18)
  }

  function setPose(value: string) {
    pose = value
    blend({ ...live2dPosePresets[pose] }, 0.16)
  }

  function setActive(value: boolean) {
    isActive = value
    guarded(() => (value ? shown?.app.ticker.start() : shown?.app.ticker.stop()))
  }

  /** Returns false if there is no name. True does not mean that the model has the expression. */
  function playExpression(name: string): boolean {
    const model = shown?.model
    const player = model?.expression ? model : model?.internalModel.motionManager
    if (name) guarded(() => player?.expression?.(name))
    return Boolean(name)
  }

  /** Returns false if the target names nothing. True does not mean that the model has the motion. */
  function playMotion(target: MotionTarget): boolean {
    if (!target.group && !target.name && !target.file) return false
    guarded(() => {
      if (!shown) return
      const { motionManager } = shown.model.internalModel
      const motion = resolveMotionTarget(motionManager.definitions ?? {}, target)
      if (!motion) return
      motionManager.stopAllMotions()
      return shown.model.motion(motion.group, motion.index, shown.forcePriority)
    })
    return true
  }

  return {
    load,
    dispose,
    setTransform,
    setActive,
    setMood,
    setPose,
    playExpression,
    playMotion,
    focus: animation.focus,
    /** The mood "speaking" stays when the speech ends. */
    setSpeaking(speaking: boolean) {
      if (speaking) setMood(mood === 'idle' ? 'speaking' : mood)
      animation.setSpeaking(speaking)
    },
    /** Returns the stage as a PNG data URL. */
    async captureImage(): Promise<string> {
      if (!shown) throw new Error('Live2D not ready')
      const { app } = shown
      app.render() // the drawing buffer is not preserved
      const image = await (app.renderer.extract?.base64(app.stage) ?? app.view.toDataURL('image/png'))
      if (!image) throw new Error('capture empty')
      return image
    },
  }
}
