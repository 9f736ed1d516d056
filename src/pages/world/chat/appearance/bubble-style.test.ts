import { expect, test } from 'vitest'
import { bubblePalettes, parseBubbleStyle, resolveBubbleStyle } from './bubble-style'

const fallback = parseBubbleStyle({})!

test.each([
  [
    { palette: 9, size: -2, opacity: 5, swap: 'true' },
    { palette: 5, size: 0, opacity: 20, swap: false },
  ],
  ['{"palette":"2.6","opacity":null}', { palette: 3, opacity: 20 }],
  [[], { palette: 0, size: 1, opacity: 90 }],
  [
    { day: { aiText: 7, customAi: 'blue', customUser: ' #abc ' }, night: 5 },
    { day: { aiText: 3, userText: 0, customAi: '#5A4A2E', customUser: '#abc' }, night: fallback.night },
  ],
  [{ day: { userText: -1, customUser: '#12345' } }, { day: { ...fallback.day, userText: -1 } }],
  ['', null],
  ['{', null],
  [undefined, null],
])('the stored style %j reads as %j', (stored, expected) => {
  const style = parseBubbleStyle(stored)
  if (expected) expect(style).toMatchObject(expected)
  else expect(style).toBeNull()
})

test('opacity weighs on the grounds alone, also on one that lets something through already', () => {
  const night = resolveBubbleStyle(fallback, 'night')
  expect(resolveBubbleStyle(fallback, 'day')['--bubble-ai-bg']).toBe('rgba(255, 253, 246, 0.9)')
  expect(night['--bubble-ai-bg']).toBe('rgba(30, 36, 50, 0.792)')
  const swapped = resolveBubbleStyle({ ...fallback, swap: true }, 'night')
  expect(swapped['--bubble-me-bg']).toBe(night['--bubble-ai-bg'])
  expect(swapped['--bubble-me-border']).toBe('rgba(233,228,218,0.10)')
  expect([swapped['--bubble-ai-bg'], swapped['--bubble-ai-border']]).toEqual([
    night['--bubble-me-bg'],
    'transparent',
  ])
})

/** How well one colour is read on another, 1 to 21. */
function contrast(...colors: number[][]): number {
  const light = (rgb: number[]) =>
    rgb
      .slice(0, 3)
      .map(value => value / 255)
      .map(value => (value <= 0.04045 ? value / 12.92 : ((value + 0.055) / 1.055) ** 2.4))
      .reduce((sum, value, index) => sum + value * [0.2126, 0.7152, 0.0722][index], 0.05)
  const [low, high] = colors.map(light).sort((a, b) => a - b)
  return high / low
}
const numbers = (text: string, pattern: RegExp, base: number) =>
  text.match(pattern)!.map(part => parseInt(part, base))

test.each(
  bubblePalettes.flatMap((_, palette) => (['day', 'night'] as const).map(theme => [palette, theme] as const)),
)('whatever text colour is chosen, it is read on palette %i by %s', (palette, theme) => {
  for (const swap of [false, true])
    for (const color of ['auto', '#000000', '#FFFFFF', '#B5484F', '#96BCB0']) {
      const own = color === 'auto' ? {} : { aiText: -1, userText: -1, customAi: color, customUser: color }
      const style = { ...fallback, palette, swap, opacity: 100, [theme]: { ...fallback[theme], ...own } }
      const look = resolveBubbleStyle(style, theme)
      for (const side of ['ai', 'me'] as const) {
        const text = numbers(look[`--bubble-${side}-color`], /[\dA-F]{2}/gi, 16)
        const grounds = look[`--bubble-${side}-bg`].match(/rgba\([^)]+\)/g)!
        for (const ground of grounds)
          expect(contrast(text, numbers(ground, /\d+/g, 10))).toBeGreaterThan(grounds[1] ? 3.5 : 4.4)
      }
    }
})
