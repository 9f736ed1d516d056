import { fetchBundle, fullBundle, startBundle } from 'virtual:texts'
import { shallowRef, triggerRef } from 'vue'

export type Language = 'zh-CN' | 'zh-TW' | 'en-US' | 'ja-JP' | 'ko-KR' | 'ru-RU'
type Table = Record<string, string | string[] | undefined>
type Arguments = Record<string, unknown> | readonly unknown[]

// The build splits the texts into bundles, one for the entry and one for each import() (scripts/build/texts.ts).
const bundlesInUse = new Set([startBundle])
const cache = new Map<string, Promise<Table>>()
const table = shallowRef<Table>({})
let current: Language | undefined
let wanted: Language | undefined

function readBundle(bundle: string, language: Language) {
  const id = `${bundle}.${language}`
  if (!cache.has(id))
    cache.set(
      id,
      fetchBundle(bundle, language).catch((error: unknown) => {
        cache.delete(id)
        throw error
      }),
    )
  return cache.get(id)!
}

async function addBundle(bundle: string): Promise<void> {
  const language = current
  const added = language && (await readBundle(bundle, language))
  if (language !== current) return addBundle(bundle)
  bundlesInUse.add(bundle)
  Object.assign(table.value, added) // re-renders nothing: no code on screen uses these keys yet
}

/** The build wraps every `import()` in this, so that code never runs on screen without its texts. */
export async function withTexts<Module>(bundle: string, code: Promise<Module>): Promise<Module> {
  const added = bundle ? addBundle(bundle) : undefined
  added?.catch(() => {}) // thrown below, unless the code fails too: src/load-failure.ts needs that error to arrive
  const module = await code
  await added
  return module
}

/** Loads the texts of the first screen. Call it before any `import()` of a page. */
export function startTexts(language: Language) {
  current = language
  return addBundle(startBundle)
}

/** Switches all texts at once, or none if it rejects. Returns false when a later call has superseded it. */
export async function loadTexts(language: Language): Promise<boolean> {
  wanted = language
  let tables: Table[] = []
  // A page that opens meanwhile adds a bundle.
  while (tables.length < bundlesInUse.size)
    tables = await Promise.all([...bundlesInUse].map(bundle => readBundle(bundle, language)))
  if (wanted !== language) return false
  current = language
  table.value = Object.assign({}, ...tables) as Table
  return true
}

const missedKeys = new Set<string>()

/** A key that the build could not find in the code costs the whole language, and fails the browser tests. */
async function recoverKey(key: string) {
  missedKeys.add(key)
  await addBundle(fullBundle).catch(() => {})
  if (table.value[key] === undefined) return
  triggerRef(table)
  throw new Error(`The build cannot see the text key ${key}: write its beginning as a literal`)
}

function lookUp(key: string) {
  const text = table.value[key]
  if (text === undefined && startBundle !== fullBundle && /^\w+\.\S/.test(key) && !missedKeys.has(key))
    void recoverKey(key)
  return text
}

/** The form for a number, of those for one and many (English) or for one, few and many (Russian). */
const pluralOf = (count: number, forms: string[]) =>
  forms.at(['one', 'few'].indexOf(new Intl.PluralRules(current).select(count)))

/** Keeps a name in Arabic or Hebrew from changing the order of the words and numbers around it. */
const isolate = (value: string) => (/[\u0590-\u08ff]/.test(value) ? `\u2068${value}\u2069` : value)

/**
 * Fills `{name}` from a record and `{0}` from a list; a placeholder without a value stays visible. `{n|day|days}` is
 * the form of the word that belongs to the number n.
 */
export function fillText(text: string, values?: Arguments): string {
  if (!values) return text
  const list = Array.isArray(values)
  return text.replace(/\{(\w+)(?:\|([^{}]+))?\}/g, (placeholder, word: string, forms?: string) => {
    const fits = list === /^\d+$/.test(word)
    const value = fits ? (values as Record<string, unknown>)[word] : undefined
    if (value === undefined || value === null) return placeholder
    return forms ? pluralOf(Number(value), forms.split('|'))! : isolate(String(value))
  })
}

/** The text of a key in the current language; an unknown key is returned as it is. */
export function t(key: string, values?: Arguments): string {
  const leaf = lookUp(key)
  return typeof leaf === 'string' ? fillText(leaf, values) : key
}

/** A key that holds a list of texts, such as the names of the weekdays. */
export function texts(key: string): string[] {
  const leaf = lookUp(key)
  return Array.isArray(leaf) ? leaf : []
}
