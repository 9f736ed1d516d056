import { build } from 'vite'
import { dist } from './app'
import { buildHarness } from './harness'

/** The browser tests run against the built app. */
export default async function () {
  process.env.NODE_ENV = 'production' // the test runner's own value would bring Vue's development code in
  if (process.env.SKIP_BUILD) return
  await build({ logLevel: 'warn', build: { outDir: dist, emptyOutDir: true } })
  await buildHarness()
}
