import { build } from 'vite'
import { dist } from './app'

/** The browser tests run against the built app. */
export default async function () {
  process.env.NODE_ENV = 'production' // the test runner's own value would bring Vue's development code in
  if (!process.env.SKIP_BUILD) await build({ logLevel: 'warn', build: { outDir: dist, emptyOutDir: true } })
}
