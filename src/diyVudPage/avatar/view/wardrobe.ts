import type { Object3D } from 'three'
import type { AvatarPartSpec } from './commands'
import type { ModelCache } from './model-cache'

/** The doll's slots, one part in each. The latest command for a slot wins, whichever download ends first. */
export class AvatarWardrobe {
  readonly parts = new Map<string, Object3D>()
  /** Raising it makes every replacement in progress stale. */
  generation = 0
  private readonly versions = new Map<string, number>()

  constructor(
    private readonly root: Object3D,
    private readonly cache: ModelCache,
  ) {}

  /** Resolves to false when a later command has made this one stale. */
  async replace({ slotKey, url, exclusiveSlotKey }: AvatarPartSpec, prepare: (part: Object3D) => void) {
    if (!slotKey || !url) throw new Error('Missing model resource')
    const slots = [...new Set([slotKey, exclusiveSlotKey || slotKey])]
    const versions = slots.map(slot => this.invalidate(slot))
    const { generation } = this
    const current = this.parts.get(slotKey)
    const part = current?.userData.avatarSourceUrl === url ? current : await this.cache.acquire(url)
    try {
      if (generation !== this.generation) return false
      if (slots.some((slot, index) => this.versions.get(slot) !== versions[index])) return false
      prepare(part)
      for (const slot of slots) if (this.parts.get(slot) !== part) this.empty(slot)
      part.name = slotKey
      this.root.add(part)
      this.parts.set(slotKey, part)
      return true
    } finally {
      if (this.parts.get(slotKey) !== part) this.cache.release(part)
    }
  }

  remove(slotKey: string) {
    this.invalidate(slotKey)
    this.empty(slotKey)
  }

  clear() {
    this.generation++
    for (const slotKey of [...this.parts.keys()]) this.remove(slotKey)
  }

  private invalidate(slotKey: string): number {
    const version = (this.versions.get(slotKey) ?? 0) + 1
    this.versions.set(slotKey, version)
    return version
  }

  private empty(slotKey: string) {
    const part = this.parts.get(slotKey)
    if (!part) return
    this.parts.delete(slotKey)
    part.removeFromParent()
    this.cache.release(part)
  }
}
