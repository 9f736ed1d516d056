import { RE2JS } from 're2js'

/** In characters, and in instructions once compiled. */
const maxSize = 500
const maxMatches = 20

/**
 * The first matches of a regular expression that a story's author wrote. The browser's engine backtracks, so a
 * pattern such as `(.*)*x` would freeze the reader; this one takes linear time. It throws for a pattern that is
 * invalid, too large, or uses lookaround or backreferences.
 */
export function matchAuthorPattern(pattern: string, text: string): RegExpMatchArray[] {
  if (pattern.length > maxSize) throw new RangeError('the pattern is too long')
  // `[^]` is any character in JavaScript alone.
  const matcher = RE2JS.compile(RE2JS.translateRegExp(pattern.replaceAll('[^]', '[\\s\\S]')))
  if (matcher.programSize() > maxSize) throw new RangeError('the pattern is too large')
  const matches: RegExpMatchArray[] = []
  for (const match of matcher.matchAll(text)) if (matches.push(match) === maxMatches) break
  return matches
}
