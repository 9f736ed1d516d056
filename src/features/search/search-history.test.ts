import { expect, test } from 'vitest'
import { writeStorage } from '@/platform/storage'
import { addToSearchHistory, readSearchHistory } from './search-history'

test.each([
  [['a', 'b'], ' b ', ['b', 'a']],
  [['a'], '  ', ['a']],
  [[...'0123456789'], 'x', [...'x012345678']],
  [[' ', 5, null, 'a'], 'b', ['b', 'a']],
  ['not a list', 'a', ['a']],
])('the history %j and a search for %j give %j', (stored, word, expected) => {
  writeStorage('planSearchHistory', stored)
  expect(addToSearchHistory('planSearchHistory', word)).toEqual(expected)
  expect(readSearchHistory('planSearchHistory')).toEqual(expected)
  expect(readSearchHistory('itemSearchHistory')).toEqual([])
})
