import type { FoundConversation } from '@/api/modules/agent'

/** Endings of the files that an exported chat history may have. */
export const chatHistoryFileTypes = ['xlsx', 'docx', 'txt', 'md', 'json', 'html', 'htm', 'zip', 'rar']

/** What stands behind the last full stop, in lower case. */
export const fileExtensionOf = (name = ''): string => (/\.([^.]*)$/.exec(name)?.[1] ?? '').toLowerCase()

export const isChatHistoryFileType = (name: string): boolean =>
  chatHistoryFileTypes.includes(fileExtensionOf(name))

const mebibyte = 1024 * 1024

/** Why a file cannot be imported, as the key of its text. */
export function historyFileFault({ name, size }: { name: string; size: number }): string | undefined {
  if (!isChatHistoryFileType(name)) return 'importAgent.unsupportedType'
  return size > 15 * mebibyte ? 'importAgent.tooLarge' : undefined
}

export const fileSizeText = (bytes: number): string =>
  bytes < mebibyte ? `${Math.max(1, Math.round(bytes / 1024))} KB` : `${(bytes / mebibyte).toFixed(1)} MB`

/**
 * The titles by which the service is asked for the chosen conversations: none for the whole file. Undefined when
 * the choice has no title to ask by, since asking for none would bring everything.
 */
export function titlesToImport(
  found: FoundConversation[],
  chosen: FoundConversation[],
): string[] | undefined {
  if (chosen.length === found.length) return []
  const titles = chosen.flatMap(({ title }) => title || [])
  return titles.length ? titles : undefined
}
