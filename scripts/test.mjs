/*
 * Installs what the checks need, runs types, lint and format beside the tests, and exits with 1 if
 * anything failed.
 */
import { installBrowser, installPackages, run } from './install.mjs'

installPackages()
installBrowser()

const checks = {
  types: run('vue-tsc/bin/vue-tsc.js', ['--noEmit'], { live: false }),
  lint: run('eslint/bin/eslint.js', ['.'], { live: false }),
  format: run('prettier/bin/prettier.cjs', ['--check', '--log-level', 'warn', '.'], { live: false }),
}
// Beside the checks, which take one core each for a minute or two.
const tests = await run('vitest/vitest.mjs', ['run', ...process.argv.slice(2)])
let failed = tests.code !== 0
// All three checks are already running; awaiting them in turn only fixes the order of the report.
for (const [name, check] of Object.entries(checks)) {
  const { code, output } = await check
  console.log(`${code ? '✗' : '✓'} ${name}`)
  if (code) console.log(output)
  failed ||= code !== 0
}
process.exit(failed ? 1 : 0)
