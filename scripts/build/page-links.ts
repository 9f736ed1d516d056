import type { Plugin, Rolldown } from 'vite'
import { callRoute, routeTable } from '../../src/shell/routes.ts'

const routes = Object.keys(routeTable)
const routeOf = (id: string) => routes.find(route => id.endsWith(`/src/${route}.vue`))
/** The shell names every route, and libraries none. */
const isSearched = (id: string) => !/\/src\/shell\/|\/node_modules\//.test(id)

/** The routes that some code names: alone, as a URL, or as a template with a literal first folder. */
export function routesNamedIn(code: string): string[] {
  const paths = code
    .replaceAll('callRoute', `'${callRoute}`)
    .matchAll(/['"`]\/?(\w+\/(?:[\w/-]|\$\{.*?\})+)/g)
  return [...paths].flatMap(([, path]) => {
    const pattern = new RegExp(`^${path.replace(/\$\{.*?\}/g, '[\\w-]+')}$`)
    return routes.filter(route => pattern.test(route))
  })
}

/** Breadth first through the page's imports, so that the routes named nearest to it come first. */
function linksOf(context: Rolldown.PluginContext, page: string) {
  const modules = new Set([page])
  const links = new Set<string>()
  for (const id of modules) {
    const { code, importedIds, dynamicallyImportedIds } = context.getModuleInfo(id)!
    for (const route of routesNamedIn(code ?? '')) links.add(route)
    for (const next of [...importedIds, ...dynamicallyImportedIds].filter(isSearched)) modules.add(next)
  }
  return [...links].filter(route => route !== routeOf(page))
}

/** Writes page-links.json for src/preload.ts: for every page, the pages that it may open. */
export const pageLinksPlugin = (): Plugin => ({
  name: 'page-links',
  generateBundle() {
    const pages = [...this.getModuleIds()].filter(routeOf).sort()
    const links = Object.fromEntries(pages.map(page => [routeOf(page), linksOf(this, page)]))
    this.emitFile({ type: 'asset', fileName: 'page-links.json', source: JSON.stringify(links) })
  },
})
