import { createHash } from 'node:crypto'
import { readFileSync, readdirSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { Visitor, type Plugin, type Rolldown } from 'vite'

const catalogueFolder = fileURLToPath(new URL('../../src/texts/catalogue/', import.meta.url))
const languages = ['zh-CN', 'zh-TW', 'en-US', 'ja-JP', 'ko-KR', 'ru-RU']

const isOwnCode = (id: string) => /\.(ts|vue)$/.test(id) && !id.includes('/node_modules/')

type Catalogue = Map<string, unknown[]>

/** `JSON.parse` silently keeps the last of two rows with the same key. */
export function repeatedKey(source: string): string | undefined {
  const seen = new Set<string>()
  return Array.from(source.matchAll(/^\s*"(.+?)":/gm), ([, key]) => key).find(
    key => seen.size === seen.add(key).size,
  )
}

function readCatalogue(context: Rolldown.PluginContext): Catalogue {
  const catalogue: Catalogue = new Map()
  for (const file of readdirSync(catalogueFolder)) {
    context.addWatchFile(catalogueFolder + file)
    const source = readFileSync(catalogueFolder + file, 'utf8')
    const repeated = repeatedKey(source)
    if (repeated) context.error(`${file} has two rows with the key "${repeated}"`)
    const rows = JSON.parse(source) as Record<string, unknown[]>
    for (const [key, row] of Object.entries(rows)) catalogue.set(`${file.replace('.json', '')}.${key}`, row)
  }
  return catalogue
}

const toJson = (catalogue: Catalogue, keys: string[], language: string) =>
  JSON.stringify(Object.fromEntries(keys.map(key => [key, catalogue.get(key)![languages.indexOf(language)]])))

/**
 * The keys that a string in the code may stand for. `parts` are the fixed parts of a template, or a whole literal.
 * Whatever is not a key itself counts as the beginning of keys, because more may be appended later.
 */
export function keysNamedBy(parts: string[], keys: string[]): string[] {
  const text = parts.join('*')
  if (!/^(\w+\.|\*\.\w)/.test(text)) return []
  if (keys.includes(text)) return [text]
  const pattern = new RegExp('^' + parts.map(part => part.replace(/[.*+?^${}()|[\]\\]/g, '\\$&')).join('.*'))
  return keys.filter(key => pattern.test(key))
}

/** The dev server and unit tests get a whole language at once. */
function wholeLanguages(): Plugin {
  return {
    name: 'texts:whole',
    apply: 'serve',
    resolveId: id => (id.startsWith('virtual:texts') ? '\0' + id : undefined),
    load(id) {
      if (id === '\0virtual:texts')
        return `const languages = { ${languages.map(name => `'${name}': () => import('virtual:texts/${name}')`).join()} }
          export const startBundle = 'all', fullBundle = 'all'
          export const fetchBundle = async (_, language) => (await languages[language]()).default`
      if (!id.startsWith('\0virtual:texts/')) return
      const catalogue = readCatalogue(this)
      return `export default JSON.parse(${JSON.stringify(toJson(catalogue, [...catalogue.keys()], id.split('/')[1]))})`
    },
  }
}

/**
 * The build splits the texts as it splits the code. The entry and every `import()` get a bundle (one JSON file per
 * language) with the keys that their modules name, and `import()` resolves only when its bundle has loaded too.
 */
function splitBundles(): Plugin {
  let catalogue: Catalogue
  let allKeys: string[]
  let base: string
  let startBundle = ''
  const keysOfModule = new Map<string, string[]>()
  const importTargets: string[] = []
  const emitted = new Set<string>()

  /** Returns the bundle's name: a hash of its content, or '' when there are no keys. */
  function emitBundle(context: Rolldown.PluginContext, keys: string[]) {
    if (!keys.length) return ''
    const files = languages.map(language => toJson(catalogue, keys.toSorted(), language))
    const name = createHash('sha256').update(files.join()).digest('hex').slice(0, 8)
    if (!emitted.has(name))
      files.forEach((source, i) =>
        context.emitFile({ type: 'asset', fileName: `assets/texts/${name}.${languages[i]}.json`, source }),
      )
    emitted.add(name)
    return name
  }

  return {
    name: 'texts:split',
    apply: 'build',
    enforce: 'post', // sees plain JavaScript, with templates compiled and import.meta.glob expanded
    configResolved: config => void (base = config.base),
    buildStart() {
      catalogue = readCatalogue(this)
      allKeys = [...catalogue.keys()]
      emitted.clear()
    },
    resolveId: id => (id === 'virtual:texts' ? '\0' + id : undefined),
    load(id) {
      if (id !== '\0virtual:texts') return
      return `export const startBundle = '__TEXTS_start__', fullBundle = '__TEXTS_full__'
        export async function fetchBundle(bundle, language) {
          const response = await fetch(\`${base}assets/texts/\${bundle}.\${language}.json\`)
          if (!response.ok) throw new Error('Failed to fetch texts: ' + response.status)
          return response.json()
        }`
    },

    async transform(code, id) {
      if (!isOwnCode(id)) return
      const strings: string[][] = []
      const imports: { start: number; end: number; path: string }[] = []
      new Visitor({
        Literal: ({ value }) => void (typeof value === 'string' && strings.push([value])),
        TemplateLiteral: ({ quasis }) => void strings.push(quasis.map(part => part.value.raw)),
        ImportExpression: ({ start, end, source }) =>
          void (source.type === 'Literal' && imports.unshift({ start, end, path: String(source.value) })),
      }).visit(this.parse(code))
      keysOfModule.set(
        id,
        strings.flatMap(parts => keysNamedBy(parts, allKeys)),
      )

      let result = code
      for (const { start, end, path } of imports) {
        const target = (await this.resolve(path, id))?.id
        if (!target || !isOwnCode(target)) continue
        // Chunks are not known yet: renderChunk puts the bundle's name in place of the marker.
        const marker = `__TEXTS_${importTargets.push(target) - 1}__`
        result = `${result.slice(0, start)}__withTexts('${marker}', ${result.slice(start, end)})${result.slice(end)}`
      }
      if (result !== code)
        return { code: `${result}\nimport { withTexts as __withTexts } from '@/texts'`, map: null }
    },

    renderChunk(code, _chunk, _options, { chunks }) {
      if (!code.includes('__TEXTS_')) return
      const all = Object.values(chunks)
      const keysOf = (first?: Rolldown.RenderedChunk) => {
        const loaded = new Set(first && [first])
        for (const chunk of loaded) for (const file of chunk.imports) loaded.add(chunks[file])
        return new Set(
          [...loaded].flatMap(chunk => chunk.moduleIds.flatMap(id => keysOfModule.get(id) ?? [])),
        )
      }
      const startKeys = keysOf(all.find(chunk => chunk.isEntry))
      const named = code.replace(/__TEXTS_(\w+?)__/g, (_, which: string) => {
        if (which === 'start') return (startBundle = emitBundle(this, [...startKeys]))
        if (which === 'full') return emitBundle(this, allKeys)
        const target = importTargets[Number(which)]
        const chunk =
          all.find(chunk => chunk.facadeModuleId === target) ??
          all.find(chunk => chunk.moduleIds.includes(target))
        return emitBundle(
          this,
          [...keysOf(chunk)].filter(key => !startKeys.has(key)),
        )
      })
      return { code: named, map: null }
    },

    transformIndexHtml: {
      order: 'post',
      handler: html => html.replace("startTexts = ''", `startTexts = '${base}assets/texts/${startBundle}'`),
    },
  }
}

export const textsPlugin = (): Plugin[] => [wholeLanguages(), splitBundles()]
