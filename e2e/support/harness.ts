import { readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { build } from 'vite'
import type { AppOptions } from './app'

/**
 * A second build of the app for testing a shared component on its own. Its help page is replaced by
 * `HarnessPage.vue`, which shows any `e2e/<feature>/<Name>.harness.vue`. Nothing of it is in the shipped build.
 */
const path = (relative: string) => fileURLToPath(new URL(relative, import.meta.url))
const dist = process.env.OUT_DIR ? `${process.env.OUT_DIR}-harness` : path('../../test-results/harness')
const route = '/pages/help/index'

export const buildHarness = () =>
  build({
    logLevel: 'warn',
    build: { outDir: dist, emptyOutDir: true },
    plugins: [
      {
        name: 'harness',
        enforce: 'pre',
        load: id =>
          id.endsWith(`/src${route}.vue`) ? readFileSync(path('./HarnessPage.vue'), 'utf8') : null,
      },
    ],
  })

/** Options for `openApp` that show `<name>.harness.vue` with these props, as a page of the running app. */
export const harness = (name: string, props: object = {}, options: AppOptions = {}): AppOptions => ({
  ...options,
  dist,
  route,
  async prepare(page, service) {
    await page.addInitScript(`window.harness = ${JSON.stringify({ name, props })}`)
    await options.prepare?.(page, service)
  },
})
