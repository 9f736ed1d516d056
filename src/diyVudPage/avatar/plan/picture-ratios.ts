/*
 * Keeps a reactive map from picture path to ratio, so a layout that reads a ratio updates once
 * that picture has loaded.
 */
import { shallowReactive } from 'vue'

/** Height by width of pictures, learned as they load. */
export function createPictureRatios() {
  const ratios = shallowReactive(new Map<string, number>())
  return {
    // 1.6 stands in until then.
    of: (path: string) => ratios.get(path) ?? 1.6,
    learn(path: string, { naturalWidth, naturalHeight }: HTMLImageElement) {
      if (naturalWidth && naturalHeight) ratios.set(path, naturalHeight / naturalWidth)
    },
  }
}
export type PictureRatios = ReturnType<typeof createPictureRatios>
