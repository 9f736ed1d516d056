const limit = 16

const requestImage = (url: string) =>
  new Promise<HTMLImageElement>((resolve, reject) => {
    const image = new Image()
    image.crossOrigin = 'anonymous'
    image.onload = () => resolve(image)
    image.onerror = () => reject(new Error('Texture load failed'))
    image.src = url
  })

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
