import { expect, test } from 'vitest'
import { keysNamedBy } from './texts'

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
