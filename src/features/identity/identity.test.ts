import { expect, test } from 'vitest'
import { filterIdCard, hasSmsProof, isIdCard, nameState } from './factors'
import { filterRegions, localizedRegions, regionCodes } from './overseas/regions'

test.each([
  [' ', '', 'idle'],
  [' 林栗子 ', '', 'ok'],
  ['阿依·古丽', '', 'ok'],
  ['林', '', 'error'],
  ['林 栗子', '', 'error'],
  ['Lin栗子', '林**', 'error'],
  ['林小子', '林**', 'ok'],
  ['周栗子', '林**', 'mismatch'],
  ['林栗', '林**', 'mismatch'],
  ['周小满满', '**子', 'ok'],
])('the name "%s" against the verified "%s" is %s', (name, masked, state) => {
  expect(nameState(name, masked)).toBe(state)
})

test.each([
  ['110101 19980502-12３x', true],
  ['110101980502123', true],
  ['1101019805021234', false],
  ['1101011998050212X3', false],
])('the typed card number "%s" is valid: %s', (typed, valid) => {
  expect(isIdCard(filterIdCard(typed))).toBe(valid)
})

test.each([
  ['13800138000', '1234', true],
  ['12800138000', '1234', false],
  ['1380013800', '1234', false],
  ['13800138000', '123 ', false],
])('the mobile %s with the code "%s" is complete: %s', (mobile, code, complete) => {
  expect(hasSmsProof(mobile, code)).toBe(complete)
})

test('regions begin with four fixed names, are sorted by language and found by name or code', () => {
  const labels = (locale: string, text: string) =>
    filterRegions(localizedRegions(locale), text).map(({ label }) => label)
  expect(new Set(regionCodes).size).toBe(232)
  expect(labels('en-US', '')).toHaveLength(60)
  expect(labels('en-US', '').slice(2, 6)).toEqual([
    'Hong Kong, China',
    'Macao, China',
    'Afghanistan',
    'Åland Islands',
  ])
  expect(labels('zh-TW', '中國')).toEqual(['中國大陸', '中國台灣', '中國香港', '中國澳門'])
  expect(labels('ru-RU', ' jP ')).toEqual(['Япония'])
})
