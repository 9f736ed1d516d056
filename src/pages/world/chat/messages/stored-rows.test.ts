import { expect, test } from 'vitest'
import type { ChatMessageRecord } from './message'
import { pairStoredRows } from './stored-rows'

/** Parses "me: hi" or "doll: …"; a trailing "=7" is the row's history id. */
const read = (line: string): ChatMessageRecord => {
  const [, who, text, id] = /^(me|doll): (.*?)(?: =(\d+))?$/s.exec(line)!
  const role = who === 'me' ? 'me' : 'assistant'
  return { id: line, role, type: 'text', text, historyIds: id ? [Number(id)] : undefined }
}

test.each<[string, string[], string[], (number[] | undefined)[]]>([
  [
    'identical messages are matched from the end',
    ['me: 嗯', 'me: 嗯', 'doll: 嗯'],
    ['me: 嗯 =1', 'me: 嗯 =2', 'me: 嗯 =3', 'doll: 嗯 =4'],
    [[2], [3], [4]],
  ],
  [
    'an answer in several rows',
    ['me: hi', 'doll: One. Two.\nThree.'],
    ['doll: One. =1', 'me: hi =2', 'doll: One. =3', 'doll: Two. =4', 'doll: Three. =5'],
    [[2], [3, 4, 5]],
  ],
  [
    'consecutive replies after the message between them was deleted',
    ['doll: A', 'doll: B'],
    ['doll: A =1', 'doll: B =2'],
    [[1], [2]],
  ],
  ["two rows of the user's are two messages", ['me: haha'], ['me: ha =1', 'me: ha =2'], [undefined]],
  [
    'a row that belongs to an earlier message stays with it',
    ['me: hi =1', 'me: hi'],
    ['me: hi =1'],
    [[1], undefined],
  ],
  ['an empty text', ['me:  '], ['me:  =1'], [undefined]],
])('%s', (_, said, stored, ids) => {
  const messages = said.map(read)
  pairStoredRows(messages, stored.map(read))
  expect(messages.map(({ historyIds }) => historyIds)).toEqual(ids)
})
