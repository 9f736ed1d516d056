import { readFile } from 'node:fs/promises'

/**
 * Portraits for the sample world. The four sample dolls are drawn on one skeleton, and their files hold one layer per
 * line (`<!--head-->…`), so a portrait combines the head of one, the dress of another and the niche of a third, and
 * recolours each. In every list of colours the first is the main one.
 */
const drawings = [
  {
    file: 'yuejian',
    hair: '714c36 946a4a 523628 3f281d bd906a e5c29c 7a573d',
    eyes: 'b3843f efcf8c 7a5228 46301c',
    dress: '6d5039 8a6a4e 503a29 b08c6a',
    niche: 'c5a578 dcc7a5 b79a73 f0dfc2 a9835a 8f6f52 b99a73 c9ad84 8a6743',
  },
  {
    file: 'yexingdeng',
    hair: '555a92 7d82b8 373a68 24264a a0a6d8 d3d6f5 50507e',
    eyes: '9c7fd8 ddc9ff 6d4fa8 36265c',
    dress: '383b68 6a6aa6 4d4f88 2c2d56 1a1b38 24264a 4c5085 7f80bb 3a3b6b',
    niche: '5c5b88 7f7ba6 45456c 8f8ab8 4b4b78 3d3d68 c9c0e4',
  },
  {
    file: 'songyan',
    hair: '2d3d36 45594f 1c2823 121b17 70877a a3b8aa 2f3d36',
    eyes: '66796c b4c4b2 3c4a42 1f2a25',
    dress: '3d5447 283a31 58705f 1b2a22 70877a',
    niche: '94ab9b b9c7b8 7e9585 dfe7da 4f705b 64806f 7f9a88 9db3a3',
  },
  {
    file: 'fei',
    hair: '8f3329 b9513c 66201e 4a1417 df8462 f7bd98 8b3b2d',
    eyes: 'c27a36 f6cf86 8a4a24 4a2212',
    dress: '75202b 9b3038 4c131d 360c15 2b1418 4a1f26 3a1a20 241014 3b1b21 1f0d11 6b3038',
    niche: 'b0736a d5a597 94564f eec9b6 a5615a c9756a 8b3f40 7b3036',
  },
]

type Part = 'hair' | 'eyes' | 'dress' | 'niche'

/** Hair, eyes, dress and niche. The sample dolls' names follow this order. */
const palettes = [
  'dba3ad c2587a b9687e e3b4b4', // cherry blossom
  'b4bccd 5b8fd0 4a6591 a3b7d3', // frost
  'd6b06c 5f9a6a 5b7a56 bcc79e', // wheat
  '2b2730 c2453e 8c2730 c99a82', // cinnabar
  'a996c9 8a62c9 6a5596 b9abd6', // wisteria
  '8a5638 b9803a b0803c dcc193', // caramel
  '3d6470 3fa7a8 2f6670 8fb8ba', // deep sea
  'd5cfc6 c9973a 2e2c38 6c6a84', // moon
  'c9753f 6f9a4e 3f5f4c d9b48c', // maple
  '99bfb0 4fa08a 6f9f92 b9d5c6', // mint
  '2c3454 d1a544 2f3d6e 56608c', // starry night
  '6a4048 a8506e 6e3350 bf98a6', // rose
  'e0c9a0 6f9ed1 7f9fc4 c3d3e2', // sky
  '33302e 7a6a58 8f948e c2c3b6', // ink
  'c98d78 c9803c c07a62 ecc7a8', // peach
]

const frames = {
  full: '0 0 780 1688',
  cover: '105 262 570 760',
  avatar: '140 290 500 500',
}

/** The object path of a portrait. `look` keeps the face and changes the dress and the niche. */
export const portraitPath = (seed: number, frame: keyof typeof frames, look = 0) =>
  `portraits/${seed}-${look}-${frame}.svg`

const channels = (hex: string) => [0, 2, 4].map(at => parseInt(hex.slice(at, at + 2), 16))
const brightness = (hex: string) => channels(hex).reduce((sum, value) => sum + value) / 765

/** `target`, made as much darker or lighter as `colour` is than `main`. */
function shade(colour: string, main: string, target: string) {
  const step = brightness(colour) - brightness(main)
  const base = brightness(target)
  const change = (value: number) =>
    step < 0
      ? value * Math.max(0.45, 1 + step / base)
      : value + (255 - value) * Math.min(0.8, step / (1 - base))
  return channels(target)
    .map(value => Math.round(change(value)).toString(16).padStart(2, '0'))
    .join('')
}

/** Returns the layers of a drawing by name, recoloured and with ids that cannot clash with another's. */
async function layersOf(index: number, colours: Partial<Record<Part, string>>) {
  const drawing = drawings[index % drawings.length]
  const replacements = new Map<string, string>()
  for (const [part, target] of Object.entries(colours)) {
    const list = drawing[part as Part].split(' ')
    for (const colour of list) replacements.set(colour, shade(colour, list[0], target))
  }
  const [prefix] = Object.keys(colours)
  const source = (await readFile(new URL(`../sample/dolls/${drawing.file}.svg`, import.meta.url), 'utf8'))
    .replace(/ id="|url\(#|href="#/g, `$&${prefix}-`)
    .replace(/"#(\w{6})"/g, (_, colour: string) => `"#${replacements.get(colour) ?? colour}"`)
  return Object.fromEntries([...source.matchAll(/<!--(\w+)-->(.*)/g)].map(([, name, svg]) => [name, svg]))
}

/** The SVG for a `portraitPath`; undefined for any other path. */
export async function drawPortrait(objectPath: string) {
  const match = /^portraits\/(\d{1,9})-(\d)-(full|cover|avatar)\.svg$/.exec(objectPath)
  if (!match) return undefined
  const [seed, look] = [Number(match[1]), Number(match[2])]
  const [hair, eyes, dress, niche] = palettes[seed % palettes.length].split(' ')
  const [face, body, scene] = await Promise.all([
    layersOf(seed, { hair, eyes }),
    layersOf(seed + Math.floor(seed / 4) + look, { dress }),
    layersOf(seed + Math.floor(seed / 2) + look, { niche }),
  ])
  // Only the head is mirrored: a robe's collar has a right way to cross.
  const turned = (layer: string) => (seed % 7 > 3 ? `<g transform="scale(-1 1)">${layer}</g>` : layer)
  return [
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="${frames[match[3] as keyof typeof frames]}">`,
    face.defs,
    body.defs,
    scene.defs,
    scene.niche,
    '<g transform="translate(390 552) scale(1.15)">',
    turned(face.hair),
    body.dress,
    turned(face.head),
    body.prop,
    '</g></svg>',
  ].join('')
}
