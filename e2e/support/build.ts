import { readdirSync } from 'node:fs'
import { dirname } from 'node:path'
import { build } from 'vite'
import type { TestProject } from 'vitest/node'
import { dist } from './app'
import { buildHarness } from './harness'

const hasHarnessBeside = (testFile: string) =>
  readdirSync(dirname(testFile)).some(name => name.endsWith('.harness.vue'))

/** Builds the app, and for a test run that needs it the harness too. */
export default async function (project?: TestProject) {
  process.env.NODE_ENV = 'production' // the test runner's own value would bring Vue's development code in
  process.env.VITE_TENCENT_ADS_ANDROID = process.env.VITE_TENCENT_ADS_OTHER = '1:simulated'
  if (process.env.SKIP_BUILD) return
  await build({ logLevel: 'warn', build: { outDir: dist, emptyOutDir: true } })
  if (project?.vitest.state.getPaths().some(hasHarnessBeside)) await buildHarness()
}
