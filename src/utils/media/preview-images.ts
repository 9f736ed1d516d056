import { asker } from '@/shell/dialogs'
import { ossImageUrl } from './images'

const viewer = asker<{ images: string[]; startPosition: number }, void>(undefined)

/** What the viewer in App.vue shows. */
export const openViewer = viewer.open

/** Opens a full-screen viewer with zoom and swipe. A tap or the back button closes it. */
export function previewImages(sources: string[], startPosition = 0) {
  void viewer.ask({ images: sources.map(ossImageUrl), startPosition })
}
