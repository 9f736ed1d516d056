import { clamp } from '@vueuse/core'
import { rpx } from '@/platform/window'
import { pageColors, type Theme } from '@/utils/app/theme'
import { blend, contrast, withAlpha } from '@/utils/format/color'
import { parseJson } from '@/utils/format/values'

export type Side = 'ai' | 'user'

/** The text colours of one theme: an index into the side's swatches, or -1 for the custom colour. */
export interface BubbleTextColors {
  aiText: number
  userText: number
  customAi: string
  customUser: string
}

export interface BubbleStyleConfig {
  palette: number
  size: number
  /** Percent; applies to the backgrounds only. */
  opacity: number
  /** Swaps the two background colours. */
  swap: boolean
  day: BubbleTextColors
  night: BubbleTextColors
}

// ---- choices ----

/** The user's gradient and automatic text colour, then the doll's background and border. */
const colours = (from: string, to: string, text: string, doll: string, border: string) => ({
  from,
  to,
  text,
  doll,
  border,
})

export const bubblePalettes = [
  {
    key: 'warmsand',
    day: colours('#E4C48C', '#D0A05B', '#EDE7DA', '#FFFDF6', 'rgba(90,72,42,0.10)'),
    night: colours('#C79A5A', '#A97D42', '#EDE7DA', 'rgba(30,36,50,0.88)', 'rgba(233,228,218,0.10)'),
  },
  {
    key: 'lotus',
    day: colours('#F0C3CE', '#DFA0B4', '#EDE7DA', '#FFF7F8', 'rgba(120,70,86,0.10)'),
    night: colours('#B77E93', '#96637A', '#EDE7DA', 'rgba(43,32,42,0.88)', 'rgba(240,220,228,0.10)'),
  },
  {
    key: 'mistgreen',
    day: colours('#BFD6CE', '#96BCB0', '#EDE7DA', '#F7FBF8', 'rgba(50,86,74,0.10)'),
    night: colours('#6E9A8C', '#4F786C', '#EDE7DA', 'rgba(26,38,36,0.88)', 'rgba(220,236,230,0.10)'),
  },
  {
    key: 'inkblue',
    day: colours('#B9C6E4', '#8FA3CE', '#EDE7DA', '#F7F9FE', 'rgba(50,66,110,0.10)'),
    night: colours('#6F7EB8', '#54619A', '#EDE7DA', 'rgba(27,33,48,0.9)', 'rgba(220,228,244,0.10)'),
  },
  {
    key: 'moonwhite',
    day: colours('#EDE7DA', '#DED5C2', '#3C3527', '#FFFFFF', 'rgba(90,72,42,0.12)'),
    night: colours('#3A4354', '#2C3442', '#EDE7DA', 'rgba(22,27,37,0.9)', 'rgba(233,228,218,0.12)'),
  },
  {
    key: 'ambernight',
    day: colours('#F2D6A8', '#E0B478', '#3E2C10', '#FBF3E4', 'rgba(120,88,34,0.10)'),
    night: colours('#8C6A2E', '#6B4F1F', '#FFF4DF', 'rgba(38,31,20,0.9)', 'rgba(240,220,180,0.12)'),
  },
]

/** `name` is the suffix of the text key. */
const textSwatches: Record<Theme, { name: string; color: string }[]> = {
  day: [
    { name: 'DeepInk', color: '#2E2A20' },
    { name: 'WarmBrown', color: '#5A4A2E' },
    { name: 'Slate', color: '#2C3A44' },
    { name: 'SoftGray', color: '#6B6252' },
  ],
  night: [
    { name: 'Ivory', color: '#EDE7DA' },
    { name: 'PureWhite', color: '#FFFFFF' },
    { name: 'WarmGray', color: '#C9BFA9' },
    { name: 'ElegantBlue', color: '#B9C6E4' },
  ],
}

/** The user's first swatch, "Auto", depends on the palette. */
export const textSwatchesOf = (side: Side, theme: Theme, palette: number) =>
  side === 'ai'
    ? textSwatches[theme]
    : [{ name: 'Auto', color: bubblePalettes[palette][theme].text }, ...textSwatches[theme].slice(0, 3)]

export const bubbleCustomSwatches = [
  '#2E2A20',
  '#5A4A2E',
  '#8A6F42',
  '#C9A063',
  '#E0B478',
  '#F0E8D8',
  '#FFFFFF',
  '#EDE7DA',
  '#C9BFA9',
  '#2C3A44',
  '#3F5A6B',
  '#6E9A8C',
  '#96BCB0',
  '#8FA3CE',
  '#54619A',
  '#96637A',
  '#DFA0B4',
  '#B5484F',
]

/** In rpx. */
export const bubbleSizes = [
  { name: 'Compact', padY: 10, padX: 18, font: 24, line: 32, duration: 22 },
  { name: 'Standard', padY: 14, padX: 22, font: 26, line: 36, duration: 24 },
  { name: 'Relaxed', padY: 20, padX: 28, font: 30, line: 42, duration: 28 },
]

// ---- parsing ----

const defaults = {
  day: { aiText: 0, userText: 0, customAi: '#5A4A2E', customUser: '#3A2E17' },
  night: { aiText: 0, userText: 0, customAi: '#EDE7DA', customUser: '#FFF4DF' },
}

/** Normalises a stored object or JSON string; returns null when there is no style. */
export function parseBubbleStyle(value: unknown): BubbleStyleConfig | null {
  if (typeof value === 'string') value = parseJson(value)
  if (!value || typeof value !== 'object') return null
  const { palette, size, opacity, swap, day, night } = value as Record<string, unknown>
  return {
    palette: wholeNumber(palette, 0, 5, 0),
    size: wholeNumber(size, 0, 2, 1),
    opacity: wholeNumber(opacity, 20, 100, 90),
    swap: swap === true,
    day: textColors(day, defaults.day),
    night: textColors(night, defaults.night),
  }
}

function wholeNumber(value: unknown, min: number, max: number, fallback: number): number {
  const number = Math.round(Number(value))
  return Number.isFinite(number) ? clamp(number, min, max) : fallback
}

function textColors(value: unknown, fallback: BubbleTextColors): BubbleTextColors {
  const { aiText, userText, customAi, customUser } = Object(value)
  return {
    aiText: wholeNumber(aiText, -1, 3, fallback.aiText),
    userText: wholeNumber(userText, -1, 3, fallback.userText),
    customAi: hexColor(customAi, fallback.customAi),
    customUser: hexColor(customUser, fallback.customUser),
  }
}

const hexColor = (value: unknown, fallback: string) =>
  /^\s*(#(?:[\da-f]{3}){1,2})\s*$/i.exec(String(value))?.[1] ?? fallback

// ---- contrast ----

/** The colour itself or, where its contrast on these backgrounds is too low, a darker or lighter shade of it. */
function readableOn(backgrounds: string[], color: string, theme: Theme): string {
  const opaque = backgrounds.map(background => blend(background, pageColors[theme]))
  const minContrast = (text: string) => Math.min(...opaque.map(background => contrast(background, text)))
  if (minContrast(color) >= 4.5) return color
  const end = minContrast('#FFFFFF') > minContrast('#140C04') ? '#FFFFFF' : '#140C04'
  for (let part = 0.05; part < 1; part += 0.05) {
    const shade = blend(withAlpha(end, part), color)
    if (minContrast(shade) >= 7) return shade
  }
  return end
}

// ---- CSS variables ----

/** The colours of both sides in one theme. */
export function resolveBubbleStyle(style: BubbleStyleConfig, theme: Theme) {
  const { from, to, doll, border } = bubblePalettes[style.palette][theme]
  const [start, end, plain] = [from, to, doll].map(color => withAlpha(color, style.opacity / 100))
  const gradient = `linear-gradient(135deg, ${start} 0%, ${end} 100%)`
  const sides = [
    { background: gradient, border: 'transparent', stops: [start, end] },
    { background: plain, border, stops: [plain] },
  ]
  const [me, ai] = style.swap ? sides.reverse() : sides
  return {
    '--bubble-ai-bg': ai.background,
    '--bubble-ai-border': ai.border,
    '--bubble-ai-color': textColorOn(ai.stops, style, 'ai', theme),
    '--bubble-ai-text-shadow': textShadowFor(ai.stops[0], theme),
    '--bubble-me-bg': me.background,
    '--bubble-me-border': me.border,
    '--bubble-me-color': textColorOn(me.stops, style, 'user', theme),
    '--bubble-me-text-shadow': textShadowFor(me.stops[0], theme),
  }
}

/** A text shadow in the bubble's colour, which keeps text readable over a background picture. */
function textShadowFor(background: string, theme: Theme): string {
  const color = blend(background, pageColors[theme])
  return [2, 2, 3, 3, 5, 5].map(blur => `0 0 ${blur}px ${color}`).join()
}

function textColorOn(backgrounds: string[], style: BubbleStyleConfig, side: Side, theme: Theme): string {
  const { aiText, userText, customAi, customUser } = style[theme]
  const [index, custom] = side === 'ai' ? [aiText, customAi] : [userText, customUser]
  const color = index < 0 ? custom : textSwatchesOf(side, theme, style.palette)[index].color
  const isAuto = side === 'user' && index === 0
  return isAuto ? readableOn(backgrounds, color, theme) : color
}

/** Applies with and without a saved style. */
export function bubbleSizeStyle(size: number) {
  const { padY, padX, font, line, duration } = bubbleSizes[size]
  // Never smaller than in a 375 px window, where the standard text has 13 px.
  // Whole pixels: with fractional row heights the list jitters while a reply grows.
  const length = (value: number) => `${Math.round(Math.max(rpx(value), value / 2))}px`
  return {
    '--bubble-padding': `${length(padY)} ${length(padX)}`,
    '--bubble-font': length(font),
    '--bubble-line': length(line),
    '--bubble-duration': length(duration),
  }
}
