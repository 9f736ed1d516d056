import { readFileSync } from 'node:fs'
import postcss, { type Declaration, type Plugin, type Root } from 'postcss'

const tokensFile = new URL('../../src/styles/tokens.css', import.meta.url)
const colourMix = /color-mix\(\s*in srgb,\s*([^\s,]+) ([\d.]+)%,\s*(var\([\w-]+\)|#\w+|transparent)\s*\)/g
const names = ['r', 'g', 'b', 'a']

const variableOf = (value: string) => /^var\((--[\w-]+)\)$/.exec(value)?.[1]

/** Red, green, blue and, where it is given, alpha of a hex or `rgb()` colour. */
function parseColour(value: string): number[] | undefined {
  const hex = /^#([\da-f]{3}|[\da-f]{6})$/i.exec(value)?.[1]
  if (hex) return (hex.length === 3 ? hex.replace(/./g, '$&$&') : hex).match(/../g)!.map(n => parseInt(n, 16))
  return /^rgb\((\d+) (\d+) (\d+)(?: \/ ([\d.]+))?\)$/.exec(value)?.slice(1).filter(Boolean).map(Number)
}

function variablesOf(root: Root) {
  const found: Declaration[] = []
  root.walkDecls(/^--/, declaration => void found.push(declaration))
  return found
}

/**
 * Compiles `color-mix(in srgb, A n%, B)`, which the oldest supported browsers lack, to arithmetic in `rgb()`.
 * Colour tokens, and variables that a file mixes, get one more variable per channel (`--gold-r` …), so the
 * result still follows the theme. Delete this plugin once iOS 16.2 and Chromium 111 are the oldest browsers.
 */
export function colorMixPlugin(): Plugin {
  return {
    postcssPlugin: 'color-mix',
    OnceExit(root) {
      const tokens = new Set(
        variablesOf(postcss.parse(readFileSync(tokensFile, 'utf8')))
          .filter(({ value }) => parseColour(value))
          .map(({ prop }) => prop),
      )
      const declared = variablesOf(root)
      const split = new Set(
        declared.filter(({ prop, value }) => tokens.has(prop) && parseColour(value)).map(({ prop }) => prop),
      )

      function channelsOf(colour: string, at: Declaration): (string | number)[] {
        const variable = variableOf(colour)
        if (variable && (tokens.has(variable) || declared.some(({ prop }) => prop === variable))) {
          split.add(variable)
          return names.map(name => `var(${variable}-${name}${name === 'a' ? ', 1' : ''})`)
        }
        const channels = parseColour(colour)
        if (!channels)
          throw at.error(`color-mix() needs a token, a hex colour or a variable of this file: ${colour}`)
        return channels
      }

      root.walkDecls(declaration => {
        if (!declaration.value.includes('color-mix(')) return
        declaration.value = declaration.value.replace(colourMix, (_, first, percent, second) => {
          const [share, rest] = [percent / 100, (100 - percent) / 100]
          const a = channelsOf(first, declaration)
          if (second === 'transparent')
            return `rgb(${a.slice(0, 3).join(' ')} / calc(${a[3] ?? 1} * ${share}))`
          const b = channelsOf(second, declaration)
          return `rgb(${[0, 1, 2].map(i => `calc(${a[i]} * ${share} + ${b[i]} * ${rest})`).join(' ')})`
        })
        if (declaration.value.includes('color-mix('))
          throw declaration.error(
            'Write color-mix(in srgb, A 20%, B) with tokens, hex colours or transparent',
          )
      })

      // Iterating the set also visits the variables that are added on the way.
      for (const variable of split)
        for (const declaration of declared.filter(({ prop }) => prop === variable))
          channelsOf(declaration.value, declaration).forEach((value, i) =>
            declaration.cloneBefore({ prop: `${variable}-${names[i]}`, value: String(value) }),
          )
    },
  }
}
