import { readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { palette } from './palette'

test.each(['day', 'night'] as const)('the palette of the %s has the values of the tokens', theme => {
  const tokens = readFileSync('src/styles/tokens.css', 'utf8')
  const rule = tokens.slice(tokens.indexOf(`.app-theme-${theme} {`)).split('}')[0]
  for (const [name, color] of Object.entries(palette[theme])) {
    const token = name.replace(/[A-Z]|\d/g, part => `-${part.toLowerCase()}`)
    expect(rule).toContain(`--${token}: ${color};`)
  }
})
