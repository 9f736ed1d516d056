/** Counts whole characters, so that no emoji is split. */
export const firstCharacters = (text: string, count: number): string => [...text].slice(0, count).join('')

/** Like `firstCharacters`, with "…" after a text that was cut. */
export function shorten(text: string, count: number): string {
  const start = firstCharacters(text, count)
  return start === text ? text : `${start}…`
}

/** In lower case; empty for a name without a dot. */
export const fileExtensionOf = (name = ''): string => /\.([^.]*)$/.exec(name)?.[1].toLowerCase() ?? ''

/** A pattern that matches the text literally. */
export const escapeRegExp = (text: string): string => text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&')
