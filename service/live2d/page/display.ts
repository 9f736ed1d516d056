import type { Live2dModel } from '../../../src/platform/live2d'
import type { ExpressionFile, ModelSettings, MotionFile } from '../formats'
import type * as Core from './core'
import { dollSize, drawDoll } from './doll'

declare const live2dCore: typeof Core
declare const live2dLibrary: object

const fadeSeconds = 0.25

async function fetchJson<Content>(url: string | URL): Promise<Content> {
  const response = await fetch(url)
  if (!response.ok) throw new Error(`HTTP ${response.status}`)
  return (await response.json()) as Content
}

/** Eases from one point of the curve to the next, whatever the segment's type. */
function valueAt(segments: number[], time: number): number {
  let [start, from] = segments
  for (let position = 2; position < segments.length;) {
    position += segments[position] === 1 ? 7 : 3
    const [end, to] = segments.slice(position - 2, position)
    if (time < end)
      return from + ((to - from) * (1 - Math.cos(((time - start) / (end - start)) * Math.PI))) / 2
    ;[start, from] = [end, to]
  }
  return from
}

/** Plays a package's expressions and motions. Whatever the package, it draws the same doll. */
export class DollModel implements Live2dModel {
  x = 0
  y = 0
  factor = 1
  /** The files that were played, for tests to look at. */
  readonly played: string[] = []
  readonly anchor = { set() {} } // always the centre
  readonly scale = { set: (factor: number) => void (this.factor = factor) }
  readonly textures = []
  readonly internalModel
  private time = 0
  private running?: MotionFile & { start: number }
  private wanted: Record<string, number> = {}
  /** The expression's values, which ease towards `wanted`. */
  private readonly offsets: Record<string, number> = {}

  private constructor(
    private readonly url: URL,
    private readonly files: ModelSettings['FileReferences'],
  ) {
    this.internalModel = {
      coreModel: new live2dCore.Parameters(),
      motionManager: { definitions: files.Motions, stopAllMotions: () => void (this.running = undefined) },
    }
  }

  static async from(url: string) {
    return new DollModel(new URL(url, location.href), (await fetchJson<ModelSettings>(url)).FileReferences)
  }

  private fetchFile<Content>(file: string) {
    this.played.push(file)
    return fetchJson<Content>(new URL(file, this.url))
  }

  async expression(name: string) {
    const entry = this.files.Expressions?.find(({ Name }) => Name === name)
    if (!entry) return
    const { Parameters } = await this.fetchFile<ExpressionFile>(entry.File)
    this.wanted = Object.fromEntries(Parameters.map(({ Id, Value }) => [Id, Value]))
  }

  async motion(group: string, index: number) {
    const motion = await this.fetchFile<MotionFile>(this.files.Motions![group][index].File)
    this.running = { ...motion, start: this.time }
  }

  advance(seconds: number) {
    this.time += seconds
    for (const id of Object.keys({ ...this.offsets, ...this.wanted })) {
      const offset = this.offsets[id] ?? 0
      this.offsets[id] = offset + ((this.wanted[id] ?? 0) - offset) * Math.min(1, (2 * seconds) / fadeSeconds)
    }
    if (this.running && this.time > this.running.start + this.running.Meta.Duration) this.running = undefined
  }

  private read(id: string): number {
    const value = (this.internalModel.coreModel.values[id] ?? 0) + (this.offsets[id] ?? 0)
    const curve = this.running?.Curves.find(({ Id }) => Id === id)
    if (!this.running || !curve) return value
    const time = this.time - this.running.start
    const weight = Math.min(1, time / fadeSeconds, (this.running.Meta.Duration - time) / fadeSeconds)
    return value + (valueAt(curve.Segments, time) - value) * weight
  }

  draw(context: CanvasRenderingContext2D) {
    const blink = Math.min(1, Math.abs((this.time % 4.2) - 3) / 0.12)
    context.translate(this.x, this.y)
    context.scale(this.factor, this.factor)
    drawDoll(context, name => this.read(`Param${name}`) * (/^Eye.Open$/.test(name) ? blink : 1))
  }

  getLocalBounds() {
    return dollSize
  }

  destroy() {
    this.running = undefined
  }
}

Object.assign(live2dLibrary, { live2d: { Live2DModel: DollModel } })
