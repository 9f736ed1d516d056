import type { FoundConversation } from '@/api/modules/agent'
import { fileExtensionOf } from '@/utils/format/text'

/** Accepted file extensions. */
export const chatHistoryFileTypes = ['xlsx', 'docx', 'txt', 'md', 'json', 'html', 'htm', 'zip', 'rar']

const isChatHistoryFileType = (name: string): boolean => chatHistoryFileTypes.includes(fileExtensionOf(name))

const mebibyte = 1024 * 1024

/** The text key of the reason why a file cannot be imported. */
export function historyFileFault({ name, size }: { name: string; size: number }): string | undefined {
  if (!isChatHistoryFileType(name)) return 'importAgent.unsupportedType'
  return size > 15 * mebibyte ? 'importAgent.tooLarge' : undefined
}

export const fileSizeText = (bytes: number): string =>
  bytes < mebibyte ? `${Math.max(1, Math.round(bytes / 1024))} KB` : `${(bytes / mebibyte).toFixed(1)} MB`

/**
 * The titles to send for the chosen conversations; an empty list imports the whole file. Undefined when only
 * untitled ones are chosen, because they cannot be requested on their own.
 */
export function titlesToImport(
  found: FoundConversation[],
  chosen: FoundConversation[],
): string[] | undefined {
  if (chosen.length === found.length) return []
  const titles = chosen.flatMap(({ title }) => title || [])
  return titles.length ? titles : undefined
}
