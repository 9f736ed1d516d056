import { isWideCharacter } from '@/utils/format/text'

/** A CJK or full-width character counts one, any other half; rounded up. */
export const displayWidth = (text: string) =>
  Math.ceil([...text].reduce((sum, character) => sum + (isWideCharacter(character) ? 1 : 0.5), 0))
