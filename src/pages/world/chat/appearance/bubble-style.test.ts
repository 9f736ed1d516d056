import { expect, test } from 'vitest'
import { blend, contrast } from '@/utils/format/color'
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
])('the stored style %j is parsed as %j', (stored, expected) => {
  const style = parseBubbleStyle(stored)
  if (expected) expect(style).toMatchObject(expected)
  else expect(style).toBeNull()
})

test('opacity applies to the backgrounds only and multiplies their own alpha', () => {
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

test.each(['day', 'night'] as const)(
  'the automatic text colour is readable on every palette by %s',
  theme => {
    for (const palette of bubblePalettes.keys())
      for (const swap of [false, true]) {
        const look = resolveBubbleStyle({ ...fallback, palette, swap, opacity: 100 }, theme)
        const stops = look['--bubble-me-bg'].match(/rgba\([^)]+\)/g)!
        for (const stop of stops)
          expect(contrast(look['--bubble-me-color'], blend(stop, '#131722'))).toBeGreaterThan(
            stops[1] ? 3.5 : 4.4,
          )
      }
  },
)

test.each([
  [1, '#EDE7DA'],
  [2, '#FFFFFF'],
  [3, '#C9BFA9'],
  [-1, '#FFF4DF'],
])('the chosen text colour %i is shown as %s, whatever its contrast', (userText, color) => {
  const style = { ...fallback, night: { ...fallback.night, userText } }
  expect(resolveBubbleStyle(style, 'night')['--bubble-me-color']).toBe(color)
})
