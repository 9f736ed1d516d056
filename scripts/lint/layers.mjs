import { existsSync, readFileSync, readdirSync } from 'node:fs'
import { dirname, posix, relative, sep } from 'node:path'
import { fileURLToPath } from 'node:url'

const root = fileURLToPath(new URL('../..', import.meta.url))

/** The folders of `src`, top to bottom. A file may import from its own layer and from those below. */
const layers = [
  ['pages', 'homeCom', 'diyVudPage'],
  ['features'],
  ['components'],
  ['utils'],
  ['api', 'store', 'texts'],
  ['shell'],
  ['platform'],
]
const layerOf = path => layers.findIndex(folders => folders.some(name => path.startsWith(`src/${name}/`)))
const featureOf = path => /^src\/features\/([^/]+)/.exec(path)?.[1]

/** The path from the project's root that an import names; undefined for a package. */
function resolveImport(importer, specifier) {
  if (specifier.startsWith('@/')) return `src/${specifier.slice(2)}`
  if (specifier.startsWith('/')) return specifier.slice(1)
  if (specifier.startsWith('.')) return posix.join(dirname(importer), specifier)
}

/** The nearest folder that holds a page's file (a `.vue` file in lower case). */
function screenOf(path) {
  const folder = dirname(path)
  const holdsPage =
    existsSync(root + folder) && readdirSync(root + folder).some(n => /^[a-z].*\.vue$/.test(n))
  return holdsPage || folder === 'src' ? folder : screenOf(folder)
}

let featureGraph

/** Feature name → the features that it imports. */
function readFeatureGraph() {
  const graph = new Map()
  for (const name of readdirSync(root + 'src/features', { recursive: true })) {
    if (!/(?<!\.test)\.(ts|vue)$/.test(name)) continue
    const file = `src/features/${name.replaceAll(sep, '/')}`
    const used = graph.get(featureOf(file)) ?? new Set()
    for (const [, specifier] of readFileSync(root + file, 'utf8').matchAll(/(?:from |import[ (])'([^']+)'/g))
      used.add(featureOf(resolveImport(file, specifier) ?? ''))
    graph.set(featureOf(file), used)
  }
  return graph
}

function dependsOn(feature, other, visited = new Set()) {
  if (feature === other) return true
  if (visited.has(feature)) return false
  visited.add(feature)
  featureGraph ??= readFeatureGraph()
  return [...(featureGraph.get(feature) ?? [])].some(used => dependsOn(used, other, visited))
}

/** Why `importer` may not have this import; undefined when it may. */
export function importProblem(importer, specifier, { typeOnly = false } = {}) {
  const target = resolveImport(importer, specifier)
  if (!target) return
  if (importer.startsWith('service/'))
    return target.startsWith('src/') && !typeOnly
      ? 'The local service imports only types from src.'
      : undefined
  if (!target.startsWith('src/')) return 'The app imports nothing from outside src.'

  const [from, to] = [layerOf(importer), layerOf(target + '/')]
  if (from < 0 || to < 0) return
  if (to < from) return `${importer.split('/')[1]} may not import from ${target.split('/')[1]}.`
  if (to === 0 && screenOf(importer) !== screenOf(target))
    return 'A screen may not import from another screen: move what they share to src/features.'

  const [own, used] = [featureOf(importer), featureOf(target)]
  if (own && used && own !== used && dependsOn(used, own))
    return `The features ${own} and ${used} depend on each other.`
}

/** Checks static, dynamic and re-exporting imports, by alias or by relative path. */
export const layersRule = {
  create(context) {
    const importer = relative(root, context.filename).replaceAll(sep, '/')
    const check = ({ source, importKind, exportKind }) => {
      if (typeof source?.value !== 'string') return
      const message = importProblem(importer, source.value, {
        typeOnly: (importKind ?? exportKind) === 'type',
      })
      if (message) context.report({ node: source, message })
    }
    return {
      ImportDeclaration: check,
      ImportExpression: check,
      ExportAllDeclaration: check,
      ExportNamedDeclaration: check,
    }
  },
}
