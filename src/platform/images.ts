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

/** Re-encodes a picture, scaled down to `maxSide` if it is bigger. */
async function convert(file: File, name: string, type: string, quality?: number, maxSide = Infinity) {
  const bitmap = await createImageBitmap(file)
  const scale = Math.min(1, maxSide / Math.max(bitmap.width, bitmap.height))
  const [width, height] = [bitmap.width, bitmap.height].map(side => Math.round(side * scale))
  const converted = toFile(bitmap, width, height, name, type, quality) // is drawn already
  bitmap.close() // takes up to 200 MB, which would wait for the garbage collector
  return converted
}

/** Whether the browser can show the file as a picture, or at least a part of it. */
async function isShowable(file: File): Promise<boolean> {
  const image = new Image()
  image.src = URL.createObjectURL(file)
  const isLoaded = await new Promise<boolean>(resolve => {
    image.onload = () => resolve(true)
    image.onerror = () => resolve(false)
  })
  URL.revokeObjectURL(image.src)
  return isLoaded
}

/**
 * The file if it is a picture that this phone can read. One whose name has no extension has no type either, and is
 * written anew.
 */
export async function readPicture(file: File): Promise<File | undefined> {
  if (!(await isShowable(file))) return undefined
  if (file.type.startsWith('image/')) return file
  try {
    const isPng = (await file.slice(1, 4).text()) === 'PNG'
    const [type, extension] = isPng ? ['image/png', 'png'] : ['image/jpeg', 'jpg']
    return await convert(file, `${file.name}.${extension}`, type, 0.95)
  } catch {
    return undefined
  }
}

/** Captures the camera's current frame. */
export const takePicture = (video: HTMLVideoElement): Promise<File> =>
  toFile(video, video.videoWidth, video.videoHeight, 'photo.jpg', 'image/jpeg')

/** Whether the picture may be animated or transparent and would lose that as a JPEG. A WebP's header tells. */
async function needsItsFormat(file: File): Promise<boolean> {
  if (file.type !== 'image/webp') return file.type === 'image/gif'
  const kind = await file.slice(12, 16).text()
  const [flags] = new Uint8Array(await file.slice(20, 21).arrayBuffer())
  return kind === 'VP8L' || (kind === 'VP8X' && (flags & 0b10010) > 0)
}

/** Compresses a picture for upload. One that is animated, damaged or gets no smaller is returned unchanged. */
export async function shrinkPicture(file: File): Promise<File> {
  try {
    if (await needsItsFormat(file)) return file
    const type = file.type === 'image/png' ? file.type : 'image/jpeg' // only PNG keeps transparency
    const name = type === file.type ? file.name : file.name.replace(/\.\w+$/, '') + '.jpg'
    const smaller = await convert(file, name, type, 0.88, 2048)
    return smaller.size < file.size ? smaller : file
  } catch {
    return file
  }
}
