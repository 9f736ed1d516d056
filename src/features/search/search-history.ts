import { readStorage, removeStorage, writeStorage } from '@/platform/storage'

/** The storage key of a list's search history. */
export type SearchHistoryKey = 'worldSearchHistory' | 'planSearchHistory' | 'itemSearchHistory'
const maxWords = 10

/** Newest first. */
export function readSearchHistory(key: SearchHistoryKey): string[] {
  const stored = readStorage(key)
  if (!Array.isArray(stored)) return []
  return stored
    .filter((word): word is string => typeof word === 'string' && word.trim() !== '')
    .slice(0, maxWords)
}

/** Puts the word first and returns the new history. */
export function addToSearchHistory(key: SearchHistoryKey, text: string): string[] {
  const word = text.trim()
  if (!word) return readSearchHistory(key)
  const words = [...new Set([word, ...readSearchHistory(key)])].slice(0, maxWords)
  writeStorage(key, words)
  return words
}

export const clearSearchHistory = (key: SearchHistoryKey) => removeStorage(key)
