/*
 * Runs the preview against a faked catalogue whose wall has handed over five of seven entries. The
 * cases cover the opening slide, the fetching of full records, the single use of the handed list,
 * and paging near its end.
 */
import { expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import type { Id } from '@/api/call'
import type { EntryRecord } from '@/api/modules/catalogue'
import type { Catalogue } from '@/features/catalogue/lists'
import { createPreview } from './preview'

const entries = (...ids: number[]) => ids.map(id => ({ id }))
const filters = { keyword: '月', scale: '', sort: 'LATEST' } as const
/**
 * Lets all pending promise callbacks run before the test goes on.
 */
const settle = () => new Promise(setImmediate)

function setUp() {
  const list = entries(1, 2, 3, 4, 5)
  const fetchPage = vi.fn<Catalogue<EntryRecord>['fetchPage']>()
  const fetchEntry = vi.fn(async (id: Id) => ({ id, name: `full ${id}` }))
  const catalogue = { fetchPage, handoff: { list, page: 1, limit: 5, total: 7, filters } }
  const open = (query: { id?: string; index?: string }) =>
    effectScope().run(() => createPreview<EntryRecord>({ query, catalogue, fetchEntry }))!
  return { list, fetchPage, fetchEntry, open }
}

// An id wins over the index; an index too high is clamped to the last slide, and one that is no
// number gives the first.
test.each([
  [{ id: '3', index: '0' }, 2],
  [{ index: '99' }, 4],
  [{ index: 'x' }, 0],
])('%j opens on slide %i', (query, index) => {
  expect(setUp().open(query).currentIndex).toBe(index)
})

test('the list is taken once and left unchanged; the shown entry and its neighbours are fetched until they arrive', async () => {
  const { list, fetchEntry, open } = setUp()
  // The first call is for the entry on show, 2, so that one fails while 3 and 1 arrive. Showing 3
  // then fetches 4 and asks for 2 again.
  fetchEntry.mockRejectedValueOnce(new Error())
  const preview = open({ id: '2' })
  await settle()
  preview.show(2)
  await settle()
  expect(fetchEntry.mock.calls.flat()).toEqual([2, 3, 1, 4, 2])
  expect(preview.current?.name).toBe('full 3')
  expect(list).toEqual(entries(1, 2, 3, 4, 5))

  // The first preview has taken the list, so this one loads its entry alone.
  const second = open({ id: '2' })
  await settle()
  expect(second.slides).toHaveLength(1)
})

test('a list that was handed to another preview is not shown', async () => {
  const preview = setUp().open({ id: '9', index: '1' })
  await settle()
  expect(preview.slides.map(({ entry }) => entry.id)).toEqual(['9'])
})

test('near the end it pages on: a failed page again, without repeated entries, until all are there', async () => {
  const { fetchPage, open } = setUp()
  // Page 2 fails, then comes with nothing new and a total of 0, which leaves the known 7 in place.
  // Page 3 adds 6 and 7, after which slide 6 asks for nothing.
  fetchPage
    .mockRejectedValueOnce(new Error())
    .mockResolvedValueOnce({ items: entries(4, 5), total: 0 })
    .mockResolvedValueOnce({ items: entries(5, 6, 7), total: 7 })
  const preview = open({ id: '5' })
  // Opening on the last slide does not page by itself; only a change of slide does.
  expect(fetchPage).not.toHaveBeenCalled()
  for (const index of [3, 4, 3, 6]) {
    preview.show(index)
    await settle()
  }
  expect(fetchPage.mock.calls).toEqual([2, 2, 3].map(page => [filters, page, 5]))
  expect(preview.slides.map(({ entry }) => entry.id)).toEqual([1, 2, 3, 4, 5, 6, 7])
})
