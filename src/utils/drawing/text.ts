export interface Font {
  size: number
  bold?: boolean
  serif?: boolean
}

/** The width of a text in drawing units. Layouts take it as an argument, so they run without a canvas. */
export type MeasureText = (text: string, font: Font) => number

/** The longest start of the text that fits together with "…". */
function ellipsize(text: string, fits: (line: string) => boolean): string {
  const characters = [...text]
  const cut = (length: number) => characters.slice(0, length).join('') + '…'
  let [low, high] = [0, characters.length]
  while (low < high) {
    const middle = Math.ceil((low + high) / 2)
    if (fits(cut(middle))) low = middle
    else high = middle - 1
  }
  return cut(low)
}

/** The text as one line, ending in "…" when it is too wide. */
export function fitText(text: string, maxWidth: number, font: Font, measure: MeasureText): string {
  const line = text.replace(/\s+/g, ' ').trim()
  const fits = (line: string) => measure(line, font) <= maxWidth
  return !line || !maxWidth || fits(line) ? line : ellipsize(line, fits)
}

const unspaced = String.raw`\p{sc=Han}\p{sc=Hiragana}\p{sc=Katakana}\p{Extended_Pictographic}`
const opening = '（「『《〈【“‘'
const closing = String.raw`，。！？、；：）」』》〉】”’…ー～\ufe0f\p{Emoji_Modifier}`
/** What stays on one line: a Chinese or Japanese character or a word, each with its punctuation. */
const unbreakable = new RegExp(
  String.raw`\s+|[${opening}]*(?:[${unspaced}]|[^\s${unspaced}${opening}${closing}]+(?:’\p{sc=Latin}+)?)[${closing},.!?]*|.`,
  'gu',
)

function wrapParagraph(paragraph: string, fits: (line: string) => boolean): string[] {
  const lines: string[] = []
  let line = ''
  for (const word of paragraph.match(unbreakable) ?? []) {
    for (const piece of fits(word) ? [word] : [...word]) {
      if (line.trim() && piece.trim() && !fits(line + piece)) {
        lines.push(line.trimEnd())
        line = ''
      }
      line += piece
    }
  }
  return [...lines, line.trimEnd()]
}

/**
 * Breaks Chinese and Japanese between any characters and other scripts between words; a word wider than the line
 * is split. Empty lines stay. When `maxLines` cuts the text, the last line ends in "…".
 */
export function wrapText(
  text: string,
  maxWidth: number,
  font: Font,
  measure: MeasureText,
  maxLines = Infinity,
): string[] {
  const fits = (line: string) => measure(line, font) <= maxWidth
  const lines = text.split(/\r\n?|\n/).flatMap(paragraph => wrapParagraph(paragraph, fits))
  if (lines.length <= maxLines) return lines
  const kept = lines.slice(0, Math.max(1, maxLines))
  const last = kept.pop()!.replace(/[\s，。！？、；：,.!?;:]+$/, '')
  return [...kept, ellipsize(last, fits)]
}
