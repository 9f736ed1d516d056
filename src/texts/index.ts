import { shallowRef } from 'vue'

type Leaf = string | string[]
type Arguments = Record<string, unknown> | readonly unknown[]

const tables = {
  'zh-CN': () => import('virtual:texts/zh-CN'),
  'zh-TW': () => import('virtual:texts/zh-TW'),
  'en-US': () => import('virtual:texts/en-US'),
  'ja-JP': () => import('virtual:texts/ja-JP'),
  'ko-KR': () => import('virtual:texts/ko-KR'),
  'ru-RU': () => import('virtual:texts/ru-RU'),
}
export type Language = keyof typeof tables

const table = shallowRef<Record<string, Leaf>>({})
let wanted: Language | undefined

/** Shows the texts of this language; false when another was asked for before they came. */
export async function loadTexts(language: Language): Promise<boolean> {
  wanted = language
  const { default: texts } = await tables[language]()
  if (wanted === language) table.value = texts
  return wanted === language
}

/** Fills `{name}` from a record and `{0}` from a list; a placeholder without a value stays visible. */
export function fillText(text: string, values?: Arguments): string {
  if (!values) return text
  const list = Array.isArray(values)
  return text.replace(/\{(\w+)\}/g, (placeholder, word: string) => {
    const fits = list === /^\d+$/.test(word)
    const value = fits ? (values as Record<string, unknown>)[word] : undefined
    return value === undefined || value === null ? placeholder : String(value)
  })
}

/** The text of a key in the current language; a key without a row answers itself. */
export function t(key: string, values?: Arguments): string {
  const leaf = table.value[key]
  return typeof leaf === 'string' ? fillText(leaf, values) : key
}

/** A key that holds a list of texts, such as the names of the weekdays. */
export function texts(key: string): string[] {
  const leaf = table.value[key]
  return Array.isArray(leaf) ? leaf : []
}
