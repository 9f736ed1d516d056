import { readStorage, removeStorage, writeStorage } from '@/platform/storage'

/** The storage key of the world feed's search history. */
export const worldSearchHistory = 'worldSearchHistory'
const maxWords = 10

/** Newest first. */
export function readSearchHistory(): string[] {
  const stored = readStorage(worldSearchHistory)
  if (!Array.isArray(stored)) return []
  return stored
    .filter((word): word is string => typeof word === 'string' && word.trim() !== '')
    .slice(0, maxWords)
}

/** Puts the word first and returns the new history. */
export function addToSearchHistory(text: string): string[] {
  const word = text.trim()
  if (!word) return readSearchHistory()
  const words = [...new Set([word, ...readSearchHistory()])].slice(0, maxWords)
  writeStorage(worldSearchHistory, words)
  return words
}

export const clearSearchHistory = () => removeStorage(worldSearchHistory)
