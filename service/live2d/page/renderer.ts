import type { Live2dApplication, Live2dModel } from '../../../src/platform/live2d'
import type { DollModel } from './display'

class Ticker {
  maxFPS = 60
  started = false
  private readonly callbacks = new Set<(delta: number) => void>()
  private frame = 0

  constructor(private readonly draw: (seconds: number) => void) {}

  add(callback: (delta: number) => void) {
    this.callbacks.add(callback)
  }

  remove(callback: (delta: number) => void) {
    this.callbacks.delete(callback)
  }

  start() {
    if (this.started) return
    this.started = true
    let last = performance.now()
    const step = (now: number) => {
      this.frame = requestAnimationFrame(step)
      if (now - last < 1000 / this.maxFPS - 1) return
      const seconds = Math.min(0.1, (now - last) / 1000)
      last = now
      for (const callback of this.callbacks) callback(seconds * 60)
      this.draw(seconds)
    }
    this.frame = requestAnimationFrame(step)
  }

  stop() {
    this.started = false
    cancelAnimationFrame(this.frame)
  }
}

/** Those that have not been destroyed, for tests to look at. */
export const applications: Application[] = []

export class Application implements Live2dApplication {
  model?: DollModel
  readonly view = document.createElement('canvas')
  readonly stage = { addChild: (model: Live2dModel) => void (this.model = model as DollModel) }
  readonly ticker = new Ticker(seconds => {
    this.model?.advance(seconds)
    this.render()
  })
  readonly renderer = {
    resize: (width: number, height: number) => {
      this.view.width = width * this.options.resolution
      this.view.height = height * this.options.resolution
      Object.assign(this.view.style, { width: `${width}px`, height: `${height}px` })
    },
  }

  constructor(private readonly options: { resolution: number }) {
    applications.push(this)
    this.ticker.start()
  }

  render() {
    const context = this.view.getContext('2d')!
    context.clearRect(0, 0, this.view.width, this.view.height)
    context.save()
    context.scale(this.options.resolution, this.options.resolution)
    this.model?.draw(context)
    context.restore()
  }

  destroy() {
    this.ticker.stop()
    this.view.remove()
    applications.splice(applications.indexOf(this), 1)
  }
}
