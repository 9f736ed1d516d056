/** Red, green and blue from 0 to 255, opacity from 0 to 1. */
export type Rgba = readonly [red: number, green: number, blue: number, alpha: number]

/** Hue in degrees, saturation and value from 0 to 1. */
export interface Hsv {
  h: number
  s: number
  v: number
}

/** Whether this is "#rrggbb", in any letter case. */
export const isHexColor = (value: unknown): value is string =>
  typeof value === 'string' && /^#[\da-f]{6}$/i.test(value)

/** Accepts "#rgb", "#rrggbb", "rgb(…)" and "rgba(…)". */
export function parseColor(color: string): Rgba {
  const hex = color.length === 4 ? color.replace(/\w/g, '$&$&') : color
  const [red, green, blue, alpha = 1] = color.startsWith('#')
    ? [1, 3, 5].map(at => parseInt(hex.slice(at, at + 2), 16))
    : color.match(/[\d.]+/g)!.map(Number)
  return [red, green, blue, alpha]
}

function toHex(channels: number[]): string {
  const digits = channels.map(value => Math.round(value).toString(16).padStart(2, '0'))
  return `#${digits.join('').toUpperCase()}`
}

/** Multiplies the colour's own opacity. */
export function withAlpha(color: string, alpha: number): string {
  const [red, green, blue, own] = parseColor(color)
  return `rgba(${red}, ${green}, ${blue}, ${+(own * alpha).toFixed(3)})`
}

/** The opaque colour that a translucent one gives on a background. */
export function blend(color: string, background: string): string {
  const [red, green, blue, alpha] = parseColor(color)
  const below = parseColor(background)
  return toHex([red, green, blue].map((value, index) => value * alpha + below[index] * (1 - alpha)))
}

function luminance(color: string): number {
  const [r, g, b] = parseColor(color).map(value => ((value / 255 + 0.055) / 1.055) ** 2.4)
  return 0.2126 * r + 0.7152 * g + 0.0722 * b
}

/** The contrast ratio of two opaque colours, 1 to 21; text needs 4.5. */
export function contrast(one: string, other: string): number {
  const [light, dark] = [luminance(one), luminance(other)].sort((a, b) => b - a)
  return (light + 0.05) / (dark + 0.05)
}

export function hexToHsv(color: string): Hsv {
  const [r, g, b] = parseColor(color).map(value => value / 255)
  const v = Math.max(r, g, b)
  const range = v - Math.min(r, g, b)
  if (!range) return { h: 0, s: 0, v }
  const turn = v === r ? (g - b) / range : v === g ? (b - r) / range + 2 : (r - g) / range + 4
  return { h: (turn * 60 + 360) % 360, s: range / v, v }
}

export const hsvToHex = ({ h, s, v }: Hsv): string =>
  toHex(
    [5, 3, 1].map(part => {
      const at = (part + h / 60) % 6
      return 255 * v * (1 - s * Math.max(0, Math.min(at, 4 - at, 1)))
    }),
  )
