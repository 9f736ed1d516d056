import { expect, test } from 'vitest'
import {
  createMakeupEdit,
  restoreMakeupEdit,
  withoutMakeup,
  withProposedMakeups,
  type MakeupEntryEdit,
} from './makeup-edits'

const edits = (...marks: boolean[]) => marks.map(current => createMakeupEdit({ artist: 'B', current }))
const marksOf = (list: MakeupEntryEdit[]) => list.map(({ current }) => current)

test.each([
  [[true], [{}, { current: true }, { current: true }], [false, false, true, false]],
  [[true], [{ artist: 'A' }], [true, false]],
  [[false], [{}, {}], [false, true, false]],
])('entries marked %j with the proposal %j are marked %j', (marks, proposed, result) => {
  expect(marksOf(withProposedMakeups(edits(...marks), proposed as Record<string, boolean>[]))).toEqual(result)
})

test('a proposal replaces an entry that is still empty', () => {
  const untouched = createMakeupEdit({ current: true })
  expect(withProposedMakeups([untouched], [{ artist: 'A' }])).toMatchObject([{ artist: 'A', current: true }])
})

test('a proposal cannot set an id or photos', () => {
  const [edit] = withProposedMakeups([], [{ id: 1, photos: 'x', fullPaid: false }])
  expect([edit.id, edit.photos, edit.fullPaid, edit.depositPaid]).toEqual([undefined, [], false, true])
})

test('the first remaining entry becomes current only when the current one is removed', () => {
  const list = edits(false, false, true)
  expect(marksOf(withoutMakeup(list, list[2]))).toEqual([true, false])
  expect(marksOf(withoutMakeup(list, list[0]))).toEqual([false, true])
})

test('an entry kept over a reload has its key, which no later one gets, and shows its stored photos', () => {
  const written = createMakeupEdit({ artist: 'A' })
  const key = written.key + 1
  const photos = [
    { path: 'a', preview: 'blob:x' },
    { path: '', preview: 'blob:unfinished' },
  ]
  const edit = restoreMakeupEdit({ ...written, key, photos })
  expect(edit).toMatchObject({ artist: 'A', key, photos: [{ path: 'a', preview: 'a' }] })
  expect(createMakeupEdit({}).key).not.toBe(key)
})
