/**
 * `npm run bench` runs every topic, `npm run bench -- chat` one. A topic is a file in this folder whose default
 * export measures the built app and returns the rows of a table.
 */
import { readdirSync } from 'node:fs'
import buildApp from '../../e2e/support/build'
import { cpuSlowdown } from './support'

const all = readdirSync(new URL('.', import.meta.url))
  .filter(file => file.endsWith('.ts') && file !== 'index.ts')
  .map(file => file.replace('.ts', ''))
const asked = process.argv.slice(2)
const unknown = asked.find(topic => !all.includes(topic))
if (unknown) throw new Error(`There is no topic "${unknown}"; choose from ${all.join(', ')}`)

await buildApp()
for (const topic of asked.length ? asked : all) {
  const { default: measure } = (await import(`./${topic}.ts`)) as { default: () => Promise<object[]> }
  console.log(`\n${topic} (CPU slowed ${cpuSlowdown} times)`)
  console.table(await measure())
}
