/*
 * Sorts the entries of an unknown input into usable theme variables and refused names with a
 * reason. An entry passes four checks in a fixed order: known name, value type, length, form; the
 * first failure gives the reason. The forms are regular expressions built from shared pieces of
 * source text, one for each token type.
 */
import { isRecord } from '../json'
import { themeTokenTypes, type PanelThemeVars, type ThemeTokenType } from './tokens'

export interface RejectedThemeVar {
  name: string
  /** "invalid-length" also stands for a value that is empty or too long. */
  reason: 'unknown-token' | 'invalid-type' | `invalid-${ThemeTokenType}`
}

const { raw } = String
/**
 * The group is needed because some sources are alternations: without it, `^` would bind to the
 * first branch alone, and "0|1" would accept "0abc".
 */
const whole = (source: string, flags = '') => new RegExp(`^(?:${source})$`, flags)

const fraction = raw`0|1|0?\.\d{1,3}`
const namedOrHex = raw`#(?:[\da-f]{3,4}|[\da-f]{6}|[\da-f]{8})|transparent|currentcolor`
const alpha = raw`(?:,\s*(?:${fraction})\s*)?`
const rgb = raw`rgba?\(\s*\d{1,3}\s*(?:,\s*\d{1,3}\s*){2}${alpha}\)`
const hsl = raw`hsla?\(\s*\d{1,3}(?:deg)?\s*(?:,\s*\d{1,3}%\s*){2}${alpha}\)`

const shadowLength = raw`-?(?:0|\d{1,3}(?:\.\d{1,2})?(?:rpx|px|rem|em))`
const shadowColor = raw`${namedOrHex}|rgba?\([\d.,\s]{5,24}\)|hsla?\([\d.,%\s]{5,26}\)`
/**
 * Takes two to four lengths, so "0" and "0 0 0 0 0" both fail; a color may only come last.
 */
const shadowLayer = raw`(?:inset\s+)?${shadowLength}(?:\s+${shadowLength}){1,3}(?:\s+(?:${shadowColor}))?`

// Without quotes, colons, slashes and backslashes no other function can spell a URL.
const noUnsafeFunction = raw`(?![^]*(?:url|var|image-set|element|attr|expression|calc)\s*\()`
const gradient = raw`${noUnsafeFunction}(?:repeating-)?(?:linear|radial|conic)-gradient\([\w#%.,()\s-]*\)`

const valueForms: Record<ThemeTokenType, RegExp> = {
  color: whole(`${namedOrHex}|${rgb}|${hsl}`, 'i'),
  length: whole(raw`0|\d{1,4}(?:\.\d{1,3})?(?:rpx|px|rem|em|%)`),
  number: whole(fraction),
  gradient: whole(gradient, 'i'),
  image: whole(raw`ref:\w[\w./-]{0,119}`),
  shadow: whole(raw`${shadowLayer}(?:\s*,\s*${shadowLayer})?`, 'i'),
  grid: whole(raw`[1-9]\d?x[1-9]\d?`, 'i'),
  cell: whole(raw`\d{1,2},\d{1,2}`),
}

const maxLengths: Partial<Record<ThemeTokenType, number>> = { gradient: 240, image: 128, shadow: 120 }
const defaultMaxLength = 32

/**
 * The value must be trimmed already. A missing value becomes "", which fits none of the forms.
 */
export const isThemeValue = (type: ThemeTokenType, value = '') => valueForms[type].test(value)

/** Keeps the known tokens whose values have the form of their type. */
export function sanitizeThemeVars(input: unknown): { vars: PanelThemeVars; rejected: RejectedThemeVar[] } {
  const vars: PanelThemeVars = {}
  const rejected: RejectedThemeVar[] = []
  for (const [key, value] of Object.entries(isRecord(input) ? input : {})) {
    // Keys that differ only in outer spaces become one name; the later accepted value wins.
    const name = key.trim()
    const reason = rejectionOf(name, value)
    if (reason) rejected.push({ name, reason })
    else vars[name] = String(value).trim()
  }
  return { vars, rejected }
}

function rejectionOf(name: string, value: unknown): RejectedThemeVar['reason'] | undefined {
  const type = themeTokenTypes.get(name)
  if (!type) return 'unknown-token'
  if (typeof value !== 'string' && typeof value !== 'number') return 'invalid-type'
  // A number is checked as its text, so 0 passes as the length "0".
  const text = String(value).trim()
  if (!text || text.length > (maxLengths[type] ?? defaultMaxLength)) return 'invalid-length'
  if (!isThemeValue(type, text)) return `invalid-${type}`
}
