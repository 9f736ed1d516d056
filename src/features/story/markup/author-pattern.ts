import { useMemoize } from '@vueuse/core'
import { RE2JS } from 're2js'

/** In characters, and in instructions once compiled. */
const maxSize = 500
/** In characters with the repetitions written out. The estimate is generous, and compiling that many takes 10 ms. */
const maxExpandedSize = 5000
const maxMatches = 20

/** An upper bound: `x{99}` is compiled into 99 copies, and the count of a group multiplies those inside it. */
function expandedSize(pattern: string): number {
  let copies = pattern.length
  let factor = 1
  for (const [, group, min, max = min] of pattern.matchAll(/(\)?)\{(\d+)(?:,(\d+))?/g)) {
    if (group) factor *= Math.max(1, Number(max))
    else copies += Number(max)
  }
  return copies * factor
}

/** Undefined for a pattern that is invalid or too large. Compiled once, because a text may hold hundreds of cards. */
const matcherOf = useMemoize((pattern: string): RE2JS | undefined => {
  if (pattern.length > maxSize || expandedSize(pattern) > maxExpandedSize) return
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
