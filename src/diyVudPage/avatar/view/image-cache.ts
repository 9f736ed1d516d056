import { fetchPicture, loadPicture } from '@/utils/drawing/pictures'

const limit = 16

/** Has a time limit, so that a retry starts a hanging download anew. */
async function requestImage(url: string): Promise<HTMLImageElement> {
  const { href } = new URL(url, location.href) // a path would be taken for that of a stored picture
  const image = await loadPicture(await fetchPicture(href, { timeout: 60_000 }).catch(() => undefined))
  if (!image) throw new Error('Texture load failed')
  return image
}

/** The most recently used textures and masks. A failed load is forgotten. */
export class TextureImageCache {
  private readonly entries = new Map<string, Promise<HTMLImageElement>>()

  constructor(private readonly request = requestImage) {}

  async load(url: string | undefined): Promise<HTMLImageElement | undefined> {
    if (!url) return
    const entry = this.entries.get(url) ?? this.request(url)
    this.entries.delete(url)
    this.entries.set(url, entry)
    if (this.entries.size > limit) this.entries.delete(this.entries.keys().next().value!)
    try {
      return await entry
    } catch (error) {
      if (this.entries.get(url) === entry) this.entries.delete(url)
      throw error
    }
  }

  clear() {
    this.entries.clear()
  }
}
