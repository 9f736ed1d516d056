/*
 * Describes the parts of the Live2D runtime that the app uses, and loads that runtime from static
 * script files. `loadLive2dRuntime` adds the scripts one after another, then looks up the library
 * in the global scope and checks that its main classes are there. The `scripts` map is shared by
 * all calls, so parallel callers wait for the same downloads.
 */
import { live2dLibraryName } from '@/config'

export interface Live2dTexture {
  realWidth: number
  realHeight: number
  resource: { source: CanvasImageSource; destroy(): void } | null
  setResource(resource: object): void
  update(): void
}

export interface Live2dModel {
  x: number
  y: number
  anchor: { set(x: number, y: number): void }
  scale: { set(factor: number): void }
  textures: { baseTexture: Live2dTexture }[]
  internalModel: {
    coreModel: { setParameterValueById(id: string, value: number, weight: number): void }
    motionManager: {
      definitions?: Record<string, unknown[] | undefined>
      stopAllMotions(): void
      expression?(name: string): unknown
    }
  }
  getLocalBounds(): { width: number; height: number }
  expression?(name: string): unknown
  motion(group: string, index: number, priority: number): unknown
  destroy(parts: object): void
}

export interface Live2dApplication {
  view: HTMLCanvasElement
  stage: { addChild(model: Live2dModel): void }
  renderer: {
    gl?: WebGLRenderingContext
    extract?: { base64(container: object): string | Promise<string> }
    resize(width: number, height: number): void
  }
  /** A callback's `delta` is the time since the last frame in units of 1/60 s. */
  ticker: {
    maxFPS: number
    add(callback: (delta: number) => void): void
    remove(callback: (delta: number) => void): void
    start(): void
    stop(): void
  }
  render(): void
  destroy(removeCanvas: boolean, parts: object): void
}

/** What the app uses of the rendering library, to which the display plug-in adds `live2d`. */
export interface Live2dRuntime {
  Application: new (options: { resolution: number; [option: string]: unknown }) => Live2dApplication
  CanvasResource?: new (canvas: HTMLCanvasElement) => object
  live2d: {
    Live2DModel: { from(url: string, options: { autoInteract: boolean }): Promise<Live2dModel> }
    MotionPriority?: { FORCE: number }
  }
}

/** The runtime's files are missing or incomplete. The operator supplies them; see docs/operating.md. */
export class Live2dRuntimeError extends Error {}

const live2dRuntimeFiles = ['core.js', 'renderer.js', 'display.js']
const scriptTimeout = 15_000
/**
 * Script promises by URL, pending or fulfilled. A failed one is removed, which is what lets a
 * later call try that file again.
 */
const scripts = new Map<string, Promise<void>>()

function loadLive2dScript(url: string): Promise<void> {
  return new Promise((resolve, reject) => {
    const script = document.createElement('script')
    const timer = setTimeout(() => fail('timeout loading'), scriptTimeout)
    function fail(reason: string) {
      clearTimeout(timer)
      // After a timeout the browser may still report an error for this script. With the handler
      // left on, `fail` would run again and could delete the entry of a newer attempt at the same
      // URL.
      script.onload = script.onerror = null
      script.remove()
      scripts.delete(url)
      reject(new Live2dRuntimeError(`${reason} ${url}`))
    }
    // `clearTimeout` returns undefined, so this stops the timer and resolves without a value.
    script.onload = () => resolve(clearTimeout(timer))
    script.onerror = () => fail('failed to load')
    script.src = url
    document.head.append(script)
  })
}

/** Loads each file once, in order. After a failure the next call continues with the file that is missing. */
export async function loadLive2dRuntime(): Promise<Live2dRuntime> {
  for (const file of live2dRuntimeFiles) {
    const url = `/static/live2d/${file}`
    // Nothing is awaited between the check and the entry, so two callers cannot both add the
    // script.
    if (!scripts.has(url)) scripts.set(url, loadLive2dScript(url))
    await scripts.get(url)
  }
  const library = Reflect.get(window, live2dLibraryName) as Partial<Live2dRuntime> | undefined
  if (library?.Application && library.live2d?.Live2DModel) return library as Live2dRuntime
  // The files did load, but the library is absent or lacks a class. Their fulfilled promises would
  // make the next call skip the loading and fail in the same way; with an empty map it loads all
  // of them again.
  scripts.clear()
  throw new Live2dRuntimeError('Live2D runtime failed to initialize')
}
