import { downloadFile } from './files'
import { host } from './host'

/** Puts a picture into the phone's photo album; a browser saves it as a file. */
export async function saveToAlbum(picture: File): Promise<void> {
  const phone = host()
  if (phone.saveToAlbum) return phone.saveToAlbum(picture)
  downloadFile(picture, picture.name)
}
