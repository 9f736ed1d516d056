import { downloadFile } from './files'
import { host } from './host'

/** Puts a picture into the phone's photo album; a browser saves it as a file. */
export async function saveToAlbum(picture: Blob, name: string): Promise<void> {
  const { saveToAlbum: save } = host()
  if (save) return save(picture)
  downloadFile(picture, name)
}
