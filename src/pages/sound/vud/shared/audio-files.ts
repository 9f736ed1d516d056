import { readDuration } from '@/platform/audio-player'
import { fileExtensionOf } from '@/utils/format/text'

export const maxAudioBytes = 20 * 1024 * 1024
export const minAudioSeconds = 10
export const maxAudioSeconds = 120

/** The length in seconds. Rejects when the file does not decode. */
export async function readFileDuration(content: Blob): Promise<number> {
  const url = URL.createObjectURL(content)
  try {
    return await readDuration(url)
  } finally {
    URL.revokeObjectURL(url)
  }
}

/** Gives a file a name of our own for the upload: the chosen name comes from another app and may hold a path. */
export function renameForUpload(content: Blob, chosenName: string, prefix: string): File {
  const extension = fileExtensionOf(chosenName)
  const name = `${prefix}_${Date.now()}.${/^[a-z0-9]+$/.test(extension) ? extension : 'mp3'}`
  return new File([content], name, { type: content.type })
}

/** 1536 → "1.5 KB" */
export function formatFileSize(bytes = 0): string {
  const unit = bytes ? Math.floor(Math.log2(bytes) / 10) : 0
  return `${Number((bytes / 1024 ** unit).toFixed(2))} ${['B', 'KB', 'MB', 'GB'][unit]}`
}

/** "my_favourite_song_2024.mp3" → "my_favouri...2024.mp3" */
export function formatFileName(name: string): string {
  if (name.length <= 20) return name
  const dot = name.lastIndexOf('.')
  if (dot < 0) return `${name.slice(0, 17)}...`
  return dot <= 15 ? name : `${name.slice(0, 10)}...${name.slice(dot - 4)}`
}
