/** Counts whole characters, so that no emoji is split. */
export const firstCharacters = (text: string, count: number): string => [...text].slice(0, count).join('')

/** At most so many UTF-16 units, as a field's `maxlength` counts them, and no half of an emoji at the end. */
export const cutText = (text: string, length: number): string =>
  text.slice(0, length).replace(/[\uD800-\uDBFF]$/, '')

/** Like `firstCharacters`, with "…" after a text that was cut. */
export function shorten(text: string, count: number): string {
  const start = firstCharacters(text, count)
  return start === text ? text : `${start}…`
}

/** A CJK or full-width character. */
export const isWideCharacter = (character: string): boolean =>
  /[\u3000-\u30ff\u3400-\u4dbf\u4e00-\u9fff\uac00-\ud7af\uf900-\ufaff\uff00-\uffef]/.test(character)

/** In lower case; empty for a name without a dot. */
export const fileExtensionOf = (name = ''): string => /\.([^.]*)$/.exec(name)?.[1].toLowerCase() ?? ''

/** A pattern that matches the text literally. */
export const escapeRegExp = (text: string): string => text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&')
