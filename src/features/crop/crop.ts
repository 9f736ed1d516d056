import { until } from '@vueuse/core'
import type { Id, LocalFile } from '@/api/call'
import { onAppEvent } from '@/shell/events'
import { openPage, pageStack, topPage } from '@/shell/pages'
import type { CropMode } from './presets'

type StoryCrop = { mode: 'story'; storyId?: Id }
type FileCrop = { mode: Exclude<CropMode, 'story'>; index?: number }

const route = 'pages/world/story/cover-crop/index'
let isOpening = false

/**
 * Opens the crop page for a file, URL or object path. Resolves when the page has closed: with the cropped JPEG, for a
 * story with the object path of the uploaded cover, or with undefined when the user left without a result.
 */
export function cropPicture(picture: LocalFile, options: StoryCrop): Promise<string | undefined>
export function cropPicture(picture: LocalFile, options: FileCrop): Promise<File | undefined>
export async function cropPicture(picture: LocalFile, options: StoryCrop | FileCrop) {
  if (isOpening) return // a double tap
  isOpening = true
  const src = typeof picture === 'string' ? picture : URL.createObjectURL(picture)
  await openPage(route, { ...options, src })
  isOpening = false
  const page = topPage()
  let result: File | string | undefined
  if (page?.route === route) {
    // A notification may lead from this crop page to another form, and there to a second one.
    const take = (value?: File | string) => {
      if (page === pageStack.findLast(other => other.route === route)) result = value
    }
    const listeners = [
      onAppEvent('story:cover', take),
      onAppEvent('plan-entry:crop', ({ file }) => take(file)),
      onAppEvent('vault:photo-crop', ({ file }) => take(file)),
    ]
    await until(() => pageStack.includes(page)).toBe(false)
    for (const stop of listeners) stop()
  }
  if (src !== picture) URL.revokeObjectURL(src)
  return result
}
