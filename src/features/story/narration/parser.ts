/** Cuts narration into dialogue, inner thoughts, prose and speaker labels. */

import { isWideCharacter } from '@/utils/format/text'

export interface NarrationSegment {
  type: 'dialogue' | 'inner' | 'prose' | 'speaker'
  /** Dialogue and inner text include their marks. */
  text: string
}

export interface NarrationParagraph {
  blank: boolean
  /** The same for all paragraphs of one line; empty when unknown. */
  speaker: string
  /** None for a blank paragraph, else exactly one. */
  segments: NarrationSegment[]
}

interface ParseOptions {
  speakerNames?: readonly string[]
  /** Reads "(she smiles) Fine." as a direction followed by speech. */
  inferDialogueAfterInner?: boolean
}

const narrationQuotePairs = new Map<string, [closing: string, type: 'dialogue' | 'inner']>([
  ['「', ['」', 'dialogue']],
  ['『', ['』', 'dialogue']],
  ['„', ['“', 'dialogue']],
  ['“', ['”', 'dialogue']],
  ['«', ['»', 'dialogue']],
  ['（', ['）', 'inner']],
  ['(', [')', 'inner']],
])
const dialogueOpeners = /[「『„“«]/
const speakerPrefix = /[（(]([^（()）「」『』“”„«»，,。！？：:]+)[)）]\s*[：:]\s*/y

/** One unit is one wide character or three narrow ones. */
const textWidthUnits = (text: string) =>
  Math.floor([...text].reduce((width, char) => width + (isWideCharacter(char) ? 3 : 1), 0) / 3)

/** Matches "(name):" at the position. */
function matchInnerSpeakerPrefix(text: string, position: number) {
  speakerPrefix.lastIndex = position
  const match = speakerPrefix.exec(text)
  const name = match?.[1].trim()
  if (name && name.length <= 24 && textWidthUnits(name) <= 8) return { name, length: match![0].length }
}

function appendSegment(segments: NarrationSegment[], type: NarrationSegment['type'], text: string) {
  const last = segments.at(-1)
  if (last?.type === type) last.text += text
  else if (text) segments.push({ type, text })
}

function splitNarrationSegments(line: string, { inferDialogueAfterInner = true }: ParseOptions) {
  const isSpeech = inferDialogueAfterInner && /[（(]/.test(line) && !dialogueOpeners.test(line)
  const baseType = isSpeech ? 'dialogue' : 'prose'
  const segments: NarrationSegment[] = []
  let pending = 0
  for (let at = 0; at < line.length; at = Math.max(at + 1, pending)) {
    const pair = narrationQuotePairs.get(line[at])
    if (!pair) continue
    appendSegment(segments, baseType, line.slice(pending, at))
    const speaker = matchInnerSpeakerPrefix(line, at)
    // A mark that is never closed runs to the end of the line.
    pending = speaker ? at + speaker.length : line.indexOf(pair[0], at + 1) + 1 || line.length
    if (speaker) appendSegment(segments, 'speaker', `${speaker.name}：`)
    else appendSegment(segments, pair[1], line.slice(at, pending))
  }
  appendSegment(segments, baseType, line.slice(pending))
  return segments
}

/** The name that stands last, and closely, before the line's first quote. */
function guessSpeakerName(line: string, names: readonly string[] = []): string {
  const lead = line.slice(0, Math.max(0, line.search(dialogueOpeners)))
  if (textWidthUnits(lead) > 20) return ''
  const [name] = names
    .filter(name => name && lead.includes(name))
    .sort((a, b) => lead.lastIndexOf(b) - lead.lastIndexOf(a) || b.length - a.length)
  return name && textWidthUnits(lead.slice(lead.lastIndexOf(name) + name.length)) <= 12 ? name : ''
}

/** Makes every line end a "\n", also a `<br>`. */
export const unifyLineEnds = (text: string) => text.replace(/\r\n?|<br\s*(?:\/\s*)?>/gi, '\n')

export function parseNarrationParagraphs(text: string, options: ParseOptions = {}): NarrationParagraph[] {
  const lines = unifyLineEnds(text).trim()
  if (!lines) return []
  return lines.split('\n').flatMap((untrimmed): NarrationParagraph[] => {
    const line = untrimmed.trim()
    if (!line) return [{ blank: true, speaker: '', segments: [] }]
    const speaker = matchInnerSpeakerPrefix(line, 0)?.name ?? guessSpeakerName(line, options.speakerNames)
    return splitNarrationSegments(line, options)
      .filter(({ text }) => text.trim())
      .map(({ type, text }) => ({ blank: false, speaker, segments: [{ type, text: text.trim() }] }))
  })
}
