import { host } from './host'

/** Puts a picture into the phone's photo album; a browser saves it as a file. */
export async function saveToAlbum(picture: Blob, name: string): Promise<void> {
  const { saveToAlbum: save } = host()
  if (save) return save(picture)
  const link = document.createElement('a')
  link.href = URL.createObjectURL(picture)
  link.download = name
  link.click()
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000) // the browser may still be reading
}
