import { useMemoize } from '@vueuse/core'
import { RE2JS } from 're2js'

/** In characters, in counted repetitions, and in instructions once compiled. */
const maxSize = 500
const maxMatches = 20

/** Undefined for a pattern that is invalid or too large. Compiled once, because a text may hold hundreds of cards. */
const matcherOf = useMemoize((pattern: string): RE2JS | undefined => {
  // `x{999}` is compiled into 999 copies, so the counts are checked before.
  const counts = Array.from(pattern.matchAll(/\{(\d+)(?:,(\d+))?/g), ([, min, max]) => Number(max ?? min))
  const copies = counts.reduce((sum, count) => sum + count, 0)
  if (Math.max(pattern.length, copies) > maxSize) return
  try {
    // `[^]` is any character in JavaScript alone.
    const matcher = RE2JS.compile(RE2JS.translateRegExp(pattern.replaceAll('[^]', '[\\s\\S]')))
    if (matcher.programSize() <= maxSize) return matcher
  } catch {}
})

/**
 * The first matches of a regular expression that a story's author wrote. The browser's engine backtracks, so a
 * pattern such as `(.*)*x` would freeze the reader; this one takes linear time. A pattern that is invalid or too
 * large, or uses lookaround or backreferences, matches nothing.
 */
export function matchAuthorPattern(pattern: string, text: string): RegExpMatchArray[] {
  const matches: RegExpMatchArray[] = []
  for (const match of matcherOf(pattern)?.matchAll(text) ?? []) if (matches.push(match) === maxMatches) break
  return matches
}
