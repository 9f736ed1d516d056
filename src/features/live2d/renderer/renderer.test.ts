// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import type { Live2dApplication, Live2dModel, Live2dRuntime } from '@/platform/live2d'
import { resolveMotionTarget } from './motions'
import { createLive2dRenderer } from './renderer'
import { capOversizeTextures } from './textures'

const runtime = vi.hoisted(() => ({ Application: vi.fn(), live2d: { Live2DModel: { from: vi.fn() } } }))
vi.mock('@/platform/live2d', () => ({ loadLive2dRuntime: async () => runtime }))

function createModel() {
  const values: Record<string, number> = {}
  const setParameterValueById = (id: string, value: number, weight: number) =>
    (values[id] = (values[id] ?? 0) * (1 - weight) + value * weight)
  return {
    values,
    x: 0,
    y: 0,
    anchor: { set() {} },
    scale: { set: vi.fn() },
    expression: vi.fn(),
    destroy: vi.fn(),
    getLocalBounds: () => ({ width: 100, height: 200 }),
    internalModel: { coreModel: { setParameterValueById } },
  }
}

/** A stage of 400 × 400 px, on which the model's fitted size is 180 × 360. */
function createStage() {
  const host = document.createElement('div')
  Object.defineProperties(host, { clientWidth: { value: 400 }, clientHeight: { value: 400 } })
  host.getBoundingClientRect = () => new DOMRect(0, 0, 400, 400)
  const ticker = { add: vi.fn(), start: vi.fn(), stop: vi.fn() }
  runtime.Application.mockImplementation(function () {
    const view = Object.assign(document.createElement('canvas'), { toDataURL: () => 'data:png' })
    return { view, ticker, stage: { addChild() {} }, renderer: { resize() {} }, render() {} }
  })
  const callbacks = { onRenderReady: vi.fn(), onRenderError: vi.fn(), onTransform: vi.fn() }
  const renderer = createLive2dRenderer(callbacks)
  const model = createModel()
  return {
    ...callbacks,
    host,
    ticker,
    renderer,
    model,
    load(options = {}, loaded: unknown = model) {
      runtime.live2d.Live2DModel.from.mockImplementation(async () => loaded)
      return renderer.load({
        host,
        modelUrl: 'a',
        manifest: { expressions: [{ Name: 'happy' }] },
        ...options,
      })
    },
    run(frames: number) {
      for (let frame = 0; frame < frames; frame++) ticker.add.mock.lastCall![0](2)
    },
    touch(type: string, pointerId: number, clientX = 0, clientY = 0) {
      const target = type === 'down' ? host : window
      target.dispatchEvent(new PointerEvent(`pointer${type}`, { pointerId, clientX, clientY }))
    },
  }
}

test.each(['removed', 'given another model'])(
  'a stage that is %s releases a model that arrives late',
  async how => {
    const { load, renderer, host, onRenderReady } = createStage()
    const late = createModel()
    let arrive!: (model: unknown) => void
    const first = load({}, new Promise(resolve => (arrive = resolve)))
    await Promise.resolve()
    await (how === 'removed' ? renderer.dispose() : load())
    arrive(late)
    await first
    expect(late.destroy).toHaveBeenCalledOnce()
    expect(host.children).toHaveLength(how === 'removed' ? 0 : 1)
    expect(onRenderReady).toHaveBeenCalledTimes(host.children.length)
  },
)

test('placement, mood and pause that were set before the load apply to the model', async () => {
  const { load, renderer, model, ticker } = createStage()
  await expect(renderer.captureImage()).rejects.toThrow('not ready')
  renderer.setTransform({ scale: 2, x: 5, y: -0.25 })
  renderer.setMood('happy')
  renderer.setActive(false)
  await load()
  expect(model.scale.set).toHaveBeenLastCalledWith(3.6)
  expect(model).toMatchObject({ x: 560, y: 20 })
  expect(model.expression).toHaveBeenCalledWith('happy')
  expect(model.values.ParamCheek).toBeCloseTo(0.75 * 0.18)
  expect(ticker.stop).toHaveBeenCalled()
  expect(await renderer.captureImage()).toBe('data:png')
})

test('a pinch and a pan stay within the limits and are reported once, at the last lift', async () => {
  const { load, touch, onTransform } = createStage()
  await load({ interactive: true })
  touch('down', 1, 0, 0)
  touch('down', 2, 50, 0)
  touch('move', 2, 350, 0)
  touch('up', 1)
  touch('move', 3, 900, 900) // a finger that went down elsewhere
  touch('move', 2, 170, 9000)
  touch('up', 2)
  expect(onTransform.mock.calls).toEqual([[{ scale: 4, x: -0.25, y: 1 }]])
})

test('the doll reacts to a tap, looks at the finger and back again', async () => {
  const { load, touch, run, model } = createStage()
  await load({ touchReactive: true })
  touch('down', 1, 0, 0)
  run(10)
  expect(model.values.ParamEyeLOpen).toBeCloseTo(1.35, 1)
  run(30)
  expect([model.values.ParamEyeBallX, model.values.ParamEyeBallY].map(Math.round)).toEqual([-1, 1])
  touch('cancel', 1)
  run(90)
  expect(model.values.ParamEyeBallX).toBeCloseTo(0)
  expect(model.values.ParamEyeLOpen).toBeCloseTo(1, 1)
})

test('the lips move while the doll speaks and close gradually', async () => {
  const { load, renderer, run, model } = createStage()
  await load()
  renderer.setSpeaking(true)
  run(6)
  renderer.setSpeaking(false)
  run(1)
  expect(model.values.ParamMouthOpenY).toBeGreaterThan(0.2)
  run(30)
  expect(model.values.ParamMouthOpenY).toBe(0)
})

test.each([
  [{ file: 'other\\WAVE.motion3.json' }, { group: 'Tap', index: 1 }],
  [{ name: 'nod' }, { group: 'Tap', index: 0 }],
  [
    { group: 'Tap', index: 1, name: 'idle' },
    { group: 'Tap', index: 1 },
  ],
  [
    { group: 'Tap', index: 7 },
    { group: 'Tap', index: 0 },
  ],
  [{ group: 'tap' }, { group: 'Tap', index: 0 }],
  [{ group: 'constructor' }, undefined],
])('the motion %j is %j', (target, expected) => {
  const definitions = {
    Idle: [{ File: 'm/idle.motion3.json' }],
    Tap: ['m/nod.json', { File: 'm/wave.motion3.json' }],
  }
  expect(resolveMotionTarget(definitions, target)).toEqual(expected)
})

test.each([
  [4096, [[2048, 1024]]],
  [2048, []],
])('a texture %i px wide is replaced by %j on a GPU that allows 2048', (realWidth, sizes) => {
  vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue({ drawImage() {} } as never)
  const CanvasResource = vi.fn<new (canvas: HTMLCanvasElement) => object>()
  const baseTexture = {
    realWidth,
    realHeight: 2048,
    resource: { destroy() {} },
    setResource() {},
    update() {},
  }
  capOversizeTextures(
    { CanvasResource } as unknown as Live2dRuntime,
    { renderer: { gl: { getParameter: () => 2048 } } } as unknown as Live2dApplication,
    { textures: [{ baseTexture }] } as unknown as Live2dModel,
  )
  expect(CanvasResource.mock.calls.map(([{ width, height }]) => [width, height])).toEqual(sizes)
})
