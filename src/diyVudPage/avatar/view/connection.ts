import { shallowReactive } from 'vue'
import { describeError } from '@/platform/log'
import type { AvatarCommands } from './commands'
import type { RenderView } from './render-view'

const requestTimeoutMs = 120_000
const captureTimeoutMs = 8000

/**
 * Hands commands to a view whose code is still loading: each once and in order, with a time limit for those that are
 * awaited. `load` resolves to the function that sets the view up; after a failure the next command tries again.
 */
export function connectView(load: () => Promise<() => RenderView>) {
  const waiting = new Set<(error: Error) => void>()
  const closedError = () => new Error('Avatar page closed')
  let starting: Promise<RenderView> | undefined
  let view: RenderView | undefined
  let rejectCapture: ((error: Error) => void) | undefined
  let visible = true
  let closed = false

  async function start() {
    const setUp = await load()
    if (closed) throw closedError()
    try {
      view = setUp()
    } catch (error) {
      commands.isUnsupported = true
      throw error
    }
    commands.isUnsupported = false
    view.stage.setVisible(visible)
    return view
  }

  async function run<Result>(command: (view: RenderView) => Result | Promise<Result>): Promise<Result> {
    try {
      const ready = await (starting ??= start())
      if (closed) throw closedError()
      return await command(ready)
    } finally {
      if (view) view.refresh()
      else starting = undefined
    }
  }

  function send(command: (view: RenderView) => void) {
    run(command).catch(
      (error: unknown) => closed || console.warn('Avatar render failed:', describeError(error)),
    )
  }

  /** Settles with the command, unless `reject` is called first: by `onTimeout`, by the caller or at the end. */
  function request<Result>(
    command: (view: RenderView) => Result | Promise<Result>,
    timeoutMs: number,
    onTimeout: () => Error,
  ) {
    let reject!: (error: Error) => void
    const interrupted = new Promise<never>((_, rejectWith) => (reject = rejectWith))
    const timer = setTimeout(() => reject(onTimeout()), timeoutMs)
    waiting.add(reject)
    const result = Promise.race([interrupted, run(command)]).finally(() => {
      clearTimeout(timer)
      waiting.delete(reject)
    })
    return { result, reject }
  }

  const requestLoad = (command: (view: RenderView) => Promise<void>) =>
    request(command, requestTimeoutMs, () => {
      send(({ doll }) => doll.cancelPending())
      return new Error('Model loading timed out')
    }).result

  const commands: AvatarCommands = shallowReactive({
    initModel: parts => requestLoad(view => view.initModel(parts)),
    replacePart: part => requestLoad(({ doll }) => doll.replacePart(part)),
    applyTexture: payload => requestLoad(({ doll }) => doll.applyTexture(payload)),
    removePart: slotKey => send(({ doll }) => doll.removePart(slotKey)),
    changeViewport: viewport => send(({ focus }) => focus.focusOn(viewport)),
    applySkinColor: payload => send(({ doll }) => doll.applySkinColor(payload)),
    applyPartColor: payload => send(({ doll }) => doll.applyPartColor(payload)),
    clearTexture: payload => send(({ doll }) => doll.clearTexture(payload)),
    captureImage() {
      rejectCapture?.(new Error('capture image superseded'))
      const capture = request(
        ({ stage }) => stage.capture(),
        captureTimeoutMs,
        () => new Error('capture image timeout'),
      )
      rejectCapture = capture.reject
      return capture.result
    },
  })

  return {
    commands,
    setVisible(this: void, value: boolean) {
      visible = value
      send(({ stage }) => stage.setVisible(value))
    },
    close(this: void) {
      closed = true
      for (const reject of waiting) reject(closedError())
      view?.dispose()
      view = undefined
    },
  }
}
