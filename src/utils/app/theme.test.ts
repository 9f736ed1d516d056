import { readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { pageColors } from './theme'

test.each(Object.entries(pageColors))('the page colour by %s is the token’s', (theme, color) => {
  const tokens = readFileSync('src/styles/tokens.css', 'utf8')
  const rule = tokens.slice(tokens.indexOf(`.app-theme-${theme} {`)).split('}')[0]
  expect(rule).toContain(`--page: ${color};`)
})
