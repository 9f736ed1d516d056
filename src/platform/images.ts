import { pickFiles } from './files'

/** Opens the system's picture picker; an empty list when the user cancels. The files may be something else. */
export async function pickPictures({ count = 1, capture = false } = {}): Promise<File[]> {
  const files = await pickFiles({ accept: 'image/*', multiple: count > 1, capture })
  return files.slice(0, count)
}

/** How many cameras the page can open itself. */
export async function countCameras(): Promise<number> {
  const devices = (await navigator.mediaDevices?.enumerateDevices().catch(() => [])) ?? []
  return devices.filter(device => device.kind === 'videoinput').length
}

export const openCamera = (facing: 'environment' | 'user'): Promise<MediaStream> =>
  navigator.mediaDevices.getUserMedia({
    video: { facingMode: facing, width: { ideal: 2560 }, height: { ideal: 1920 } },
  })

export async function canvasToFile(canvas: HTMLCanvasElement, name: string, type: string, quality?: number) {
  const blob = await new Promise<Blob | null>(resolve => canvas.toBlob(resolve, type, quality))
  if (!blob?.size) throw new Error('the canvas gave no picture')
  return new File([blob], name, { type: blob.type })
}

/** Re-encodes a picture in this size and format; a type that the browser cannot write becomes PNG. */
function toFile(
  source: CanvasImageSource,
  width: number,
  height: number,
  name: string,
  type: string,
  quality = 0.88,
): Promise<File> {
  const canvas = document.createElement('canvas')
  canvas.width = width
  canvas.height = height
  canvas.getContext('2d')!.drawImage(source, 0, 0, width, height)
  return canvasToFile(canvas, name, type, quality)
}

/**
 * The file if it is a picture. One whose name has no extension has no type either, and is written anew if it decodes.
 */
export async function readPicture(file: File): Promise<File | undefined> {
  if (file.type.startsWith('image/')) return file
  try {
    const bitmap = await createImageBitmap(file)
    const isPng = (await file.slice(1, 4).text()) === 'PNG'
    const [type, extension] = isPng ? ['image/png', 'png'] : ['image/jpeg', 'jpg']
    return await toFile(bitmap, bitmap.width, bitmap.height, `${file.name}.${extension}`, type, 0.95)
  } catch {
    return undefined
  }
}

/** Captures the camera's current frame. */
export const takePicture = (video: HTMLVideoElement): Promise<File> =>
  toFile(video, video.videoWidth, video.videoHeight, 'photo.jpg', 'image/jpeg')

const longestSide = 2048

/** Compresses a picture for upload. One that is animated, unreadable or gets no smaller is returned unchanged. */
export async function shrinkPicture(file: File): Promise<File> {
  if (file.type === 'image/gif') return file
  try {
    const bitmap = await createImageBitmap(file)
    const scale = Math.min(1, longestSide / Math.max(bitmap.width, bitmap.height))
    const type = file.type === 'image/png' ? file.type : 'image/jpeg' // only PNG keeps transparency
    const name = type === file.type ? file.name : file.name.replace(/\.\w+$/, '') + '.jpg'
    const smaller = await toFile(
      bitmap,
      Math.round(bitmap.width * scale),
      Math.round(bitmap.height * scale),
      name,
      type,
    )
    return smaller.size < file.size ? smaller : file
  } catch {
    return file
  }
}
