import { pickFiles } from './files'

/** The system's own chooser for picture files; an empty list when the user leaves it. */
export async function pickPictures({ count = 1, capture = false } = {}): Promise<File[]> {
  const files = await pickFiles({ accept: 'image/*', multiple: count > 1, capture })
  return files.filter(file => file.type.startsWith('image/')).slice(0, count)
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

/** Draws a picture anew in this size and format; a type that the browser cannot write becomes PNG. */
export function toFile(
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

/** What the camera sees now. */
export const takePicture = (video: HTMLVideoElement): Promise<File> =>
  toFile(video, video.videoWidth, video.videoHeight, 'photo.jpg', 'image/jpeg')

const longestSide = 2048

/** A picture small enough to send. What cannot be read or gets no smaller stays as it is, and so does a moving one. */
export async function shrinkPicture(file: File): Promise<File> {
  if (file.type === 'image/gif') return file
  try {
    const bitmap = await createImageBitmap(file)
    const scale = Math.min(1, longestSide / Math.max(bitmap.width, bitmap.height))
    const type = file.type === 'image/png' ? file.type : 'image/jpeg' // only PNG keeps a clear ground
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
