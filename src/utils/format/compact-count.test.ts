import { expect, test } from 'vitest'
import { formatCompactCount } from './compact-count'

test.each([
  // count, en-US, zh-CN, zh-TW
  [999, '999', '999', '999'],
  [1235, '1.24k', '1235', '1235'],
  [9999, '10k', '9999', '9999'],
  [10000, '10k', '1万', '1萬'],
  [99950, '100k', '9.99万', '9.99萬'],
  [99999, '100k', '10万', '10萬'],
  [999499, '999k', '99.9万', '99.9萬'],
  [999500, '1m', '100万', '100萬'],
  [99999999, '100m', '1亿', '1億'],
  [123456789, '123m', '1.23亿', '1.23億'],
  [1e15, '1q', '1000兆', '1000兆'],
  [1e19, '10000q', '10000000兆', '10000000兆'],
  ['1234.9', '1.23k', '1234', '1234'],
  [-5, '0', '0', '0'],
  ['many', '0', '0', '0'],
])('%s', (count, english, simplified, traditional) => {
  expect(['en-US', 'zh-CN', 'zh-TW'].map(locale => formatCompactCount(count, locale))).toEqual([
    english,
    simplified,
    traditional,
  ])
})

test.each([
  ['zh', '1万'],
  ['zh_Hans', '1万'],
  ['zh-HK', '1萬'],
  ['zh_hant_tw', '1萬'],
  ['ja-JP', '10k'],
  [undefined, '10k'],
])('the units of %s', (locale, expected) => {
  expect(formatCompactCount(10000, locale)).toBe(expected)
})
