import { expect, test } from 'vitest'
import { keysNamedBy, repeatedKey } from './texts'

const keys = ['a.title', 'a.titleLong', 'a.status.on', 'a.status.off', 'a.qqLogin', 'b.title', 'b.更新']

test.each([
  ['a.title', ['a.title']],
  ['a.status.${}', ['a.status.on', 'a.status.off']],
  ['a.status.', ['a.status.on', 'a.status.off']],
  ['a.${}Login', ['a.qqLogin']],
  ['${}.title', ['a.title', 'a.titleLong', 'b.title']],
  ['${}.${}', []],
  ['b.更新', ['b.更新']],
  ['a', []],
  ['a.title (1)', []],
])('the string `%s` names %j', (text, named) => {
  expect(keysNamedBy(text.split('${}'), keys)).toEqual(named)
})

test('a repeated key is found, but not the same text in a row', () => {
  const rows = '{\n  "a": ["x", "b"],\n  "b": ["x", "\\"a\\": 1"],\n'
  expect([repeatedKey(rows + '}'), repeatedKey(rows + '  "a": []\n}')]).toEqual([undefined, 'a'])
})
