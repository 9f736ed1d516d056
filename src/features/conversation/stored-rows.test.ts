import { expect, test } from 'vitest'
import { findRow, mergeRows, pairRows, type StoredMessage } from './stored-rows'

const kinds: Record<string, Pick<StoredMessage, 'role' | 'type'>> = {
  me: { role: 'me', type: 'text' },
  sound: { role: 'me', type: 'voice' },
  doll: { role: 'assistant', type: 'text' },
  tip: { role: 'system', type: 'recall-tip' },
  sep: { type: 'sep' },
}
/** Parses "me: hi", "doll: …", "sep: 9:00" or "sound: hi", a recording; a trailing "=7" is the row's id, a "!" marks a lost message. */
function read(line: string): StoredMessage {
  const [, kind, text, id, lost] = /^(\w+): ?(.*?)(?: =(\d+))?( !)?$/s.exec(line)!
  return {
    ...kinds[kind],
    text,
    historyIds: id ? [Number(id)] : undefined,
    resend: lost ? () => {} : undefined,
  }
}

test.each<[string, string[], string[], (number[] | undefined)[]]>([
  [
    'identical messages are matched from the end',
    ['me: 嗯', 'me: 嗯', 'doll: 嗯'],
    ['me: 嗯 =1', 'me: 嗯 =2', 'me: 嗯 =3', 'doll: 嗯 =4'],
    [[2], [3], [4]],
  ],
  [
    'of identical messages the later one is lost',
    ['me: hi', 'doll: A', 'me: hi'],
    ['me: hi =1', 'doll: A =2'],
    [[1], [2], undefined],
  ],
  [
    'of identical messages the earlier one is lost',
    ['me: hi !', 'me: hi', 'doll: A'],
    ['me: hi =1', 'doll: A =2'],
    [undefined, [1], [2]],
  ],
  [
    'of three identical messages the second is lost',
    ['me: hi', 'me: hi', 'me: hi', 'doll: A'],
    ['me: hi =1', 'me: hi =2', 'doll: A =3'],
    [[1], undefined, [2], [3]],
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
  [
    'two messages in a row are answered one by one',
    ['me: 1', 'me: 2', 'doll: A', 'doll: B'],
    ['me: 1 =1', 'doll: A =2', 'me: 2 =3', 'doll: B =4'],
    [[1], [3], [2], [4]],
  ],
  ["two rows of the user's are two messages", ['me: haha'], ['me: ha =1', 'me: ha =2'], [undefined]],
  [
    'a row above one that the page knows is older than the message',
    ['doll: A =2', 'me: hi'],
    ['me: hi =1', 'doll: A =2'],
    [[2], undefined],
  ],
  [
    'recordings without a transcript get the rows that the others leave',
    ['sound:', 'sound: hi', 'doll: A', 'sound:'],
    ['sound: yes =1', 'sound: hi =2', 'doll: A =3', 'sound: no =4'],
    [[1], [2], [3], [4]],
  ],
])('%s', (_, said, stored, ids) => {
  const messages = said.map(read)
  pairRows(messages, stored.map(read))
  expect(messages.map(({ historyIds }) => historyIds)).toEqual(ids)
})

test.each([
  ['is there', ['sound:'], ['sound: hi =1'], 'hi'],
  [
    'is missing while a later one is there',
    ['sound:', 'sound: hi', 'doll: A'],
    ['sound: hi =1', 'doll: A =2'],
    undefined,
  ],
  [
    'may be there, or a later one whose outcome is unknown too',
    ['sound:', 'sound:'],
    ['sound: hi =1'],
    'unknown',
  ],
])('a recording whose response was lost %s', (_, said, stored, expected) => {
  const messages = said.map(read)
  const find = () => findRow(messages[0], messages, stored.map(read))?.text
  if (expected === 'unknown') expect(find).toThrow()
  else expect(find()).toBe(expected)
})

test.each<[string, string[], string[], string[]]>([
  [
    'said more',
    ['me: hi =1', 'doll: A =2', 'me: x', 'doll: X', 'me: lost !'],
    ['me: hi =1', 'doll: A =2', 'me: y =3', 'doll: Y =4', 'me: x =5', 'doll: X =6', 'me: z =7'],
    ['hi', 'A', 'y', 'Y', 'x', 'X', 'lost', 'z'],
  ],
  [
    'deleted and regenerated messages',
    ['me: long ago =1', 'me: hi =2', 'doll: A =3', 'me: one =4', 'doll: B =5'],
    ['me: hi =2', 'doll: C =6'],
    ['long ago', 'hi', 'C'],
  ],
  [
    'regenerated a reply of this visit',
    ['me: hi', 'doll: A', 'me: one', 'doll: B'],
    ['me: hi =1', 'doll: C =2', 'me: one =3', 'doll: B =4'],
    ['hi', 'C', 'one', 'B'],
  ],
  [
    'edited a message that was answered on this visit',
    ['me: hi =1', 'doll: A =2', 'me: one =3', 'doll: B'],
    ['me: hi =1', 'doll: A =2', 'me: two =5', 'doll: C =6'],
    ['hi', 'A', 'two', 'C'],
  ],
  ['edited the only exchange', ['me: one =1', 'doll: A'], ['me: two =3', 'doll: B =4'], ['two', 'B']],
  [
    'begun a session, after one that is known and an empty one',
    ['sep: 9:00', 'me: hi =1', 'doll: A =2'],
    [
      'sep: 9:00',
      'me: hi =1',
      'doll: A =2',
      'me: one =3',
      'sep: 9:30',
      'sep: 10:00',
      'me: two =4',
      'sep: 11:00',
    ],
    ['9:00', 'hi', 'A', 'one', '10:00', 'two'],
  ],
  ['replaced all of a session', ['sep: 9:00', 'me: hi =1'], ['sep: 9:00', 'me: two =2'], ['9:00', 'two']],
  ['said the first words', ['doll: hello'], ['me: hi =1'], ['hello', 'hi']],
  [
    'stored the answer in other words and in one row',
    ['me: hi', 'doll: One.', 'doll: Two.', 'me: ok', 'doll: A'],
    ['me: hi =1', 'doll: One, two. =2', 'me: ok =3', 'doll: A =4'],
    ['hi', 'One, two.', 'ok', 'A'],
  ],
  [
    'deleted a reply above the notice of a recall',
    ['me: hi =1', 'doll: A =2', 'tip: oops'],
    ['me: hi =1'],
    ['hi', 'oops'],
  ],
])('another device has %s', (_, said, stored, expected) => {
  const [messages, rows] = [said.map(read), stored.map(read)]
  pairRows(messages, rows)
  expect(mergeRows(messages, rows).map(({ text }) => text)).toEqual(expected)
})
