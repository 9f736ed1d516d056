/*
 * Checks the filling and lookup of texts, then the catalogue and the code's use of it. The JSON
 * rows are gathered into one map under the file's name, a dot and the row's key, and the last two
 * tests read that map without loading a language. The tests of lookup and plurals load their
 * language first, because the current one is module state that outlives a test.
 */
import { expect, test } from 'vitest'
import { fillText, loadTexts, t, texts } from '.'

type Row = (string | string[])[]
const catalogue: Record<string, Row> = {}
const files = import.meta.glob<Record<string, Row>>('./catalogue/*.json', { eager: true, import: 'default' })
for (const [file, rows] of Object.entries(files))
  for (const [key, row] of Object.entries(rows)) catalogue[`${/(\w+)\.json/.exec(file)![1]}.${key}`] = row

// Values go in through one pass with a replacer function, so "{b} $&" arrives literally. Digits
// match only a list, names only a record.
test.each([
  ['单次仅 {price}', { price: '¥6' }, '单次仅 ¥6'],
  ['单次仅 {price}', undefined, '单次仅 {price}'],
  ['作者 @{name}', { name: 'Mimi' }, '作者 @Mimi'],
  ['{0} 个，{0} 个，共 {1}', [6], '6 个，6 个，共 {1}'],
  ['{0} 个', { 0: 'x' }, '{0} 个'],
  ['{n}|{m}|{k}', { n: 0, m: '', k: null }, '0||{k}'],
  ["如 {'key':'value'}", { key: 'x' }, "如 {'key':'value'}"],
  ['{name} · {n} 件', { name: 'דנה', n: 3 }, '\u2068דנה\u2069 · 3 件'],
  ['{a}', { a: '{b} $&', b: 'x' }, '{b} $&'],
])('"%s" with %j reads "%s"', (text, values, shown) => {
  expect(fillText(text, values)).toBe(shown)
})

test('a key gives the text of the current language, an empty text counts, and an unknown key is returned as it is', async () => {
  await loadTexts('en-US')
  // "constructor" finds a function inherited by the plain table object, not a string, so the key
  // comes back.
  expect([t('wa.tenThousand'), t('wa.noSuchText'), t('constructor'), t('chat.weekdays')]).toEqual([
    '',
    'wa.noSuchText',
    'constructor',
    'chat.weekdays',
  ])
  expect(texts('chat.weekdays')).toHaveLength(7)

  // Not awaited, so that the next call overtakes it: the older load then returns false and leaves
  // the table alone.
  const late = loadTexts('ru-RU')
  expect(await loadTexts('zh-CN')).toBe(true)
  expect(await late).toBe(false)
  expect(t('wa.tenThousand')).toBe('万')
})

// 21 is "one" in Russian but "other" in English, where index -1 picks the last form.
test.each([
  ['en-US', [0, 1, 2, 21], 'days day days days'],
  ['ru-RU', [1, 2, 5, 21], 'день дня дней день'],
] as const)('a word in %s follows its number', async (language, counts, words) => {
  await loadTexts(language)
  expect(counts.map(days => t('member.daysLeft', { days }).match(/d\w+|д[а-я]+/)![0]).join(' ')).toBe(words)
})

test('every row has six languages with the same placeholders', () => {
  // Sorted and without repeats, since word order differs between languages. Plural forms such as
  // {n|day|days} do not match and are not compared.
  const placeholders = (text: string | string[]) =>
    String([...new Set(String(text).match(/\{\w+\}/g))].sort())
  const broken = Object.entries(catalogue).filter(
    ([, row]) => row.length !== 6 || new Set(row.map(placeholders)).size > 1,
  )
  expect(broken).toEqual([])
})

test('every key that the code uses is in the catalogue', () => {
  // Tests are left out because they use unknown keys on purpose.
  const sources = import.meta.glob<string>(['/src/**/*.{ts,vue}', '!/src/**/*.test.ts'], {
    eager: true,
    query: '?raw',
    import: 'default',
  })
  const known = Object.keys(catalogue)
  const missing: string[] = []
  for (const [file, source] of Object.entries(sources))
    for (const [, argument] of source.matchAll(/(?<![\w.$])(?:t|texts)\(([^,)]*)/g))
      for (const [, key, end] of argument.matchAll(/['"`](\w+\.[^'"`$]*)(['"`$])/g)) {
        // A key may end in a part that is known at run time only: t(`vault.status.${item.status}`).
        const found = end === '$' ? known.some(other => other.startsWith(key)) : key in catalogue
        if (!found) missing.push(`${file}: ${key}`)
      }
  expect(missing).toEqual([])
})
