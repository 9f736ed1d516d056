import { build } from 'vite'
import { dist } from './app'

/** The browser tests run against the built app. */
export default async function () {
  if (!process.env.SKIP_BUILD) await build({ logLevel: 'warn', build: { outDir: dist, emptyOutDir: true } })
}
