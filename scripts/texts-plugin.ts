import { readFileSync, readdirSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import type { Plugin } from 'vite'

const folder = fileURLToPath(new URL('../src/texts/catalogue/', import.meta.url))
const languages = ['zh-CN', 'zh-TW', 'en-US', 'ja-JP', 'ko-KR', 'ru-RU']

/** One module a language (`virtual:texts/ja-JP`), so that the app loads only the words it shows. */
export function textsPlugin(): Plugin {
  return {
    name: 'texts',
    resolveId: id => (id.startsWith('virtual:texts/') ? '\0' + id : undefined),
    load(id) {
      if (!id.startsWith('\0virtual:texts/')) return
      const column = languages.indexOf(id.slice('\0virtual:texts/'.length))
      const table: Record<string, unknown> = {}
      for (const file of readdirSync(folder)) {
        this.addWatchFile(folder + file)
        const rows = JSON.parse(readFileSync(folder + file, 'utf8'))
        for (const key of Object.keys(rows)) table[`${file.replace('.json', '')}.${key}`] = rows[key][column]
      }
      // JSON.parse of one string is read faster than an object literal of this size.
      return `export default JSON.parse(${JSON.stringify(JSON.stringify(table))})`
    },
  }
}
