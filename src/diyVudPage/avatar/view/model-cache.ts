import { type Material, Mesh, type Object3D, type Texture } from 'three'
import { clone } from 'three/addons/utils/SkeletonUtils.js'
import { disposeObject, resourcesOf } from '@/utils/three/resources'

export interface ModelLoader {
  loadAsync(url: string): Promise<{ scene: Object3D }>
}

interface Entry {
  /** Instances in use, and acquisitions that still wait for the download. */
  refs: number
  bytes: number
  root?: Object3D
  promise: Promise<Object3D>
}

const concurrency = 3
const maxIdle = 6
const maxIdleBytes = 64 * 1024 * 1024
/** Four channels, and a third more for the mipmaps. */
const bytesPerTexel = 4 * 1.34

const closedError = () => new Error('Model cache closed')

function estimateModelBytes(root: Object3D): number {
  const { geometries, textures } = resourcesOf(root)
  let bytes = 0
  for (const { attributes, index } of geometries)
    for (const attribute of [...Object.values(attributes), index]) bytes += attribute?.array.byteLength ?? 0
  for (const { width, height } of textures) bytes += width * height * bytesPerTexel
  return bytes
}

/** Shares only geometry and images with `root`, so that it can be coloured and textured on its own. */
function createInstance(root: Object3D) {
  const instance = clone(root)
  const { materials, textures } = resourcesOf(root)
  const textureCopies = new Map<unknown, Texture>([...textures].map(texture => [texture, texture.clone()]))
  const materialCopies = new Map([...materials].map(material => [material, material.clone()]))
  for (const material of materialCopies.values())
    for (const [name, value] of Object.entries(material))
      if (textureCopies.has(value)) Object.assign(material, { [name]: textureCopies.get(value) })
  instance.traverse(node => {
    if (!(node instanceof Mesh)) return
    const shared = node.material as Material | Material[]
    node.material = Array.isArray(shared)
      ? shared.map(it => materialCopies.get(it))
      : materialCopies.get(shared)
  })
  return {
    instance,
    owned: [...materialCopies.values(), ...textureCopies.values(), ...resourcesOf(instance).skeletons],
  }
}

/** Downloads each model once, hands out independent instances, and keeps a few unused models for a quick return. */
export class ModelCache {
  /** The least recently acquired first. */
  private readonly entries = new Map<string, Entry>()
  private readonly instances = new WeakMap<Object3D, { entry: Entry; owned: { dispose(): void }[] }>()
  private readonly queue: { url: string; resolve(root: Object3D): void; reject(error: unknown): void }[] = []
  private active = 0
  private closed = false

  constructor(private readonly loader: ModelLoader) {}

  async acquire(url: string): Promise<Object3D> {
    if (this.closed) throw closedError()
    const entry = this.entries.get(url) ?? this.createEntry(url)
    entry.refs++
    this.entries.delete(url)
    this.entries.set(url, entry)
    try {
      const root = await entry.promise
      if (this.closed) throw closedError()
      const { instance, owned } = createInstance(root)
      instance.userData.avatarSourceUrl = url
      this.instances.set(instance, { entry, owned })
      return instance
    } catch (error) {
      entry.refs--
      if (!entry.root && this.entries.get(url) === entry) this.entries.delete(url)
      this.trim()
      throw error
    }
  }

  /** Frees what was copied for the instance; textures that were put on it later belong to whoever made them. */
  release(instance: Object3D) {
    const record = this.instances.get(instance)
    if (!record) return
    this.instances.delete(instance)
    for (const resource of record.owned) resource.dispose()
    record.entry.refs--
    this.trim()
  }

  dispose() {
    this.closed = true
    for (const download of this.queue.splice(0)) download.reject(closedError())
    this.trim()
  }

  private createEntry(url: string): Entry {
    const download = new Promise<Object3D>((resolve, reject) => this.queue.push({ url, resolve, reject }))
    const entry: Entry = {
      refs: 0,
      bytes: 0,
      promise: download.then(root => Object.assign(entry, { root, bytes: estimateModelBytes(root) }).root),
    }
    this.drain()
    return entry
  }

  private drain() {
    while (this.active < concurrency && this.queue.length) {
      const download = this.queue.shift()!
      this.active++
      void this.loader
        .loadAsync(download.url)
        .then(({ scene }) => download.resolve(scene))
        .catch((error: unknown) => download.reject(error))
        .finally(() => {
          this.active--
          this.drain()
        })
    }
  }

  private trim() {
    const idle = [...this.entries].filter(([, { root, refs }]) => root && !refs)
    let count = idle.length
    let total = idle.reduce((sum, [, { bytes }]) => sum + bytes, 0)
    for (const [url, { root, bytes }] of idle) {
      if (!this.closed && count <= maxIdle && total <= maxIdleBytes) return
      disposeObject(root!)
      this.entries.delete(url)
      count--
      total -= bytes
    }
  }
}
