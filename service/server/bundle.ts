import { fileURLToPath } from 'node:url'

const bundles = new Map<string, Promise<string>>()

/** Builds, once, code that runs in the page as a plain script. Its exports become the global variable `name`. */
export function bundleScript(entry: URL, name: string): Promise<string> {
  if (!bundles.has(name)) bundles.set(name, bundle(fileURLToPath(entry), name))
  return bundles.get(name)!
}

async function bundle(entry: string, name: string) {
  const { build } = await import('vite')
  const result = await build({
    configFile: false,
    logLevel: 'warn',
    build: { write: false, minify: false, lib: { entry, name, formats: ['iife'] } },
  })
  const [built] = [result].flat()
  return 'output' in built ? built.output[0].code : ''
}
