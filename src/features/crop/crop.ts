import { until } from '@vueuse/core'
import type { Id, LocalFile } from '@/api/call'
import { onAppEvent } from '@/shell/events'
import { openPage, pageStack, topPage } from '@/shell/pages'
import type { CropMode } from './presets'

type StoryCrop = { mode: 'story'; storyId?: Id }
type FileCrop = { mode: Exclude<CropMode, 'story'>; index?: number }

const route = 'pages/world/story/cover-crop/index'
let isOpen = false

/**
 * Opens the crop page for a file, URL or object path. Resolves when the page has closed: with the cropped JPEG, for a
 * story with the object path of the uploaded cover, or with undefined when the user left without a result.
 */
export function cropPicture(picture: LocalFile, options: StoryCrop): Promise<string | undefined>
export function cropPicture(picture: LocalFile, options: FileCrop): Promise<File | undefined>
export async function cropPicture(picture: LocalFile, options: StoryCrop | FileCrop) {
  if (isOpen) return // a double tap
  isOpen = true
  let result: File | string | undefined
  const listeners = [
    onAppEvent('story:cover', path => (result = path)),
    onAppEvent('plan-entry:crop', ({ file }) => (result = file)),
    onAppEvent('vault:photo-crop', ({ file }) => (result = file)),
  ]
  const src = typeof picture === 'string' ? picture : URL.createObjectURL(picture)
  await openPage(route, { ...options, src })
  const page = topPage()
  if (page?.route === route) await until(() => pageStack.includes(page)).toBe(false)
  isOpen = false
  for (const stop of listeners) stop()
  if (src !== picture) URL.revokeObjectURL(src)
  return result
}
