import { effectScope } from 'vue'
import { describe, expect, test, vi } from 'vitest'
import { ApiError } from '@/api/errors'
import { onPageHide, onPageShow } from '@/shell/pages'
import { useLoader } from './loader'
import { exclusiveByKey } from './exclusive'
import { createOptimistic } from './optimistic'
import { usePagedList, type ListPage } from './paged-list'
import { usePolling } from './polling'

vi.mock('@/shell/pages', () => ({ onPageHide: vi.fn(), onPageShow: vi.fn(), onPageStale: vi.fn() }))
vi.useFakeTimers()

/** A request whose calls the test settles by their index, in any order. */
function manualRequest<Data>() {
  const calls: { resolve: (data: Data) => void; reject: (error: Error) => void }[] = []
  return {
    request: vi.fn(
      (..._args: number[]) => new Promise<Data>((resolve, reject) => calls.push({ resolve, reject })),
    ),
    async settle(index: number, result: Data | Error) {
      if (result instanceof Error) calls[index].reject(result)
      else calls[index].resolve(result)
      await vi.advanceTimersByTimeAsync(0)
    },
  }
}
const failure = new Error('offline')

describe('useLoader', () => {
  test.each([['old'], [failure]])('ignores an older request that ends with %s', async late => {
    const { request, settle } = manualRequest<string>()
    const loader = effectScope().run(() => useLoader(request))!
    void loader.load()
    void loader.load()
    await settle(1, 'new')
    await settle(0, late)
    expect(loader).toMatchObject({ data: 'new', loading: false, failed: false })

    void loader.load()
    await settle(2, failure)
    expect(loader).toMatchObject({ data: 'new', loading: false, failed: true, error: failure })
  })

  test('ends with its scope', async () => {
    const { request, settle } = manualRequest<string>()
    const onData = vi.fn()
    const scope = effectScope()
    const loader = scope.run(() => useLoader(request, { onData }))!
    void loader.load()
    scope.stop()
    await settle(0, 'late')
    await loader.load()
    expect(onData).not.toHaveBeenCalled()
    expect(request).toHaveBeenCalledOnce()
  })
})

describe('usePagedList', () => {
  async function loadedList(first: ListPage<string> = { items: ['a', 'b'] }) {
    const { request, settle } = manualRequest<ListPage<string>>()
    const list = effectScope().run(() => usePagedList(request, { key: item => item, pageSize: 2 }))!
    void list.reload()
    await settle(0, first)
    return { list, settle, pages: () => request.mock.calls.map(([page]) => page) }
  }

  test.each([
    [{ items: ['a', 'b'] }, true],
    [{ items: ['a'] }, false],
    [{ items: ['a', 'b'], total: 2 }, false],
    [{ items: ['a', 'b'], total: 3 }, true],
    [{ items: [], total: 9 }, false],
    [{ items: ['a'], hasMore: true }, true],
    [{ items: ['a', 'b', 'c'] }, false],
  ])('after %j, hasMore is %s', async (page, hasMore) => {
    expect((await loadedList(page)).list.hasMore).toBe(hasMore)
  })

  test('requests a failed page again, once at a time, and drops repeated rows', async () => {
    const { list, settle, pages } = await loadedList()
    void list.loadMore()
    void list.loadMore()
    await settle(1, failure)
    expect(list.failed).toBe('more')
    void list.loadMore()
    await settle(2, { items: ['b', 'c'] })
    expect(pages()).toEqual([1, 2, 2])
    expect(list).toMatchObject({ items: ['a', 'b', 'c'], failed: false })
  })

  test('keeps its rows when a refresh fails, and drops a late page after a reload', async () => {
    const { list, settle, pages } = await loadedList()
    void list.refresh()
    await settle(1, failure)
    expect(list).toMatchObject({ items: ['a', 'b'], failed: 'first' })
    void list.loadMore()
    void list.reload()
    expect(list).toMatchObject({ items: [], loaded: false })
    await settle(3, { items: ['x'] })
    await settle(2, { items: ['c', 'd'] })
    expect(pages()).toEqual([1, 1, 2, 1])
    expect(list).toMatchObject({ items: ['x'], hasMore: false })
  })

  test('skips no row after a removal, and a late response does not bring the row back', async () => {
    const { list, settle, pages } = await loadedList()
    list.remove('a')
    void list.loadMore()
    await settle(1, { items: ['b', 'c'] })
    expect(pages()).toEqual([1, 1])
    expect(list.items).toEqual(['b', 'c'])
    void list.refresh()
    list.remove('b')
    await settle(2, { items: ['b', 'c'] })
    expect(list.items).toEqual(['c'])
  })

  test('skips no row after a removal while the next page is loading', async () => {
    const { list, settle } = await loadedList()
    void list.loadMore()
    list.remove('a')
    await settle(1, { items: ['d', 'e'] })
    await settle(2, { items: ['b', 'c'] })
    expect(list.items).toEqual(['b', 'c'])
  })
})

test.each([
  ['both are saved', undefined, undefined, 2],
  ['the first fails', failure, undefined, 2],
  ['the second fails', undefined, failure, 1],
  ['both fail', failure, failure, 0],
  ['the service stores other values', 7, 8, 8],
])('two optimistic changes in a row: %s', async (_, first, second, expected) => {
  const { request: save, settle } = manualRequest<number | undefined>()
  const change = createOptimistic<number>()
  let shown = 0
  const show = (value: number) => (shown = value)
  const outcomes = Promise.allSettled([1, 2].map(to => change('key', { from: shown, to, show, save })))
  expect(save).toHaveBeenCalledOnce()
  await settle(0, first)
  expect(shown).toBe(2)
  await settle(1, second)
  expect(shown).toBe(expected)
  expect((await outcomes).map(({ status }) => status === 'rejected')).toEqual([
    first === failure,
    second === failure,
  ])
})

test.each([
  ['soon is saved again', 1000, 2, [[true]]],
  ['only after a timeout is undone', 30_000, 1, [[true], [false]]],
])('an optimistic change whose reply is lost %s', async (_, ms, saves, shown) => {
  const lost = Object.assign(new ApiError(0, undefined, 'Network Error'), { isOutcomeUnknown: true })
  const save = vi.fn().mockImplementationOnce(async () => {
    await vi.advanceTimersByTimeAsync(ms)
    throw lost
  })
  const show = vi.fn()
  await createOptimistic<boolean>()('key', { from: false, to: true, show, save }).catch(() => {})
  expect(save).toHaveBeenCalledTimes(saves)
  expect(show.mock.calls).toEqual(shown)
})

describe('usePolling', () => {
  function startPolling() {
    const { request, settle } = manualRequest<string>()
    const onData = vi.fn((status: string) => status === 'done' && polling.stop())
    const scope = effectScope()
    const polling = scope.run(() => usePolling(request, { interval: 100, onData, pauseWhenHidden: true }))!
    polling.start()
    return { request, settle, onData, scope, polling }
  }

  test('goes on after a failure, pauses while hidden, and ends when told to', async () => {
    const { request, settle, polling } = startPolling()
    await settle(0, failure)
    await vi.advanceTimersByTimeAsync(1000)
    expect(request).toHaveBeenCalledTimes(2)
    vi.mocked(onPageHide).mock.lastCall![0]()
    await settle(1, 'open')
    await vi.advanceTimersByTimeAsync(1000)
    expect(request).toHaveBeenCalledTimes(2)
    vi.mocked(onPageShow).mock.lastCall![0]()
    await settle(2, 'done')
    await vi.advanceTimersByTimeAsync(1000)
    expect(request).toHaveBeenCalledTimes(3)
    expect(polling.active).toBe(false)
  })

  test('drops the responses of a replaced poll and of an ended scope', async () => {
    const { request, settle, onData, scope, polling } = startPolling()
    polling.start()
    await settle(0, 'done')
    scope.stop()
    await settle(1, 'open')
    await vi.advanceTimersByTimeAsync(1000)
    expect(onData).not.toHaveBeenCalled()
    expect(request).toHaveBeenCalledTimes(2)
  })
})

test('a record is locked while it is being saved, and others are not', async () => {
  const { request, settle } = manualRequest<string>()
  const save = exclusiveByKey((id: number) => id, request)
  const saves = [save(1), save(2), save(1)]
  await settle(0, 'saved')
  void save(1)
  expect(request.mock.calls.flat()).toEqual([1, 2, 1])
  expect([await saves[0], await saves[2]]).toEqual(['saved', undefined])
})
