import { effectScope, type EffectScope } from 'vue'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ApiError } from '@/api/errors'
import type { VaultItemRecord } from '@/api/modules/vault'
import { emitAppEvent } from '@/shell/events'
import { currentToast, hideToast } from '@/shell/toast'
import { hideDeletedItem, vaultLists, type ItemList } from './item-lists'

const service = vi.hoisted(() => ({
  records: [] as VaultItemRecord[],
  item: vi.fn<(id: unknown) => Promise<unknown>>(),
}))
vi.mock('@/texts', () => ({ t: (key: string) => key }))
vi.mock('@/shell/pages', () => ({ onPageRefresh() {} }))
vi.mock('@/api', () => ({
  api: { vault: { items: async () => ({ data: service.records }), item: service.item } },
}))

let scope: EffectScope
let list: ItemList
/** Answers the requests for details that are under way. */
let answer: (reply?: unknown) => void
const sums = () => list.data?.map(item => (item.isPartial ? '—' : item.makeup[0].full))

beforeEach(async () => {
  service.records = [{ id: 1, status: 'own' }]
  service.item.mockImplementation(
    () =>
      new Promise(resolve => {
        answer = reply => resolve(reply ?? { data: { id: 1, status: 'own', makeup: [{ fullFen: 100 }] } })
      }),
  )
  scope = effectScope()
  list = scope.run(() => vaultLists().all.use())!
  await list.load()
  await vi.waitFor(() => expect(service.item).toHaveBeenCalledOnce())
})
afterEach(() => {
  scope.stop()
  hideDeletedItem(1)
  hideToast()
  vi.useRealTimers()
  service.item.mockReset()
})

const refusal = (code: number) => () => Promise.reject(new ApiError(200, { code, msg: '', data: null }, ''))

test.each([
  ['a pull', () => list.reload()],
  [
    'the return of the app',
    () => {
      vi.setSystemTime(Date.now() + 120_000)
      emitAppEvent('app:show')
      return list.load()
    },
  ],
])('%s keeps the known details on show until the new ones arrive, also after a refusal', async (_, renew) => {
  expect(sums()).toEqual(['—'])
  answer()
  await vi.waitFor(() => expect(sums()).toEqual([1]))
  await list.load()
  expect(service.item).toHaveBeenCalledOnce()
  await renew()
  await vi.waitFor(() => expect(service.item).toHaveBeenCalledTimes(2))
  expect(sums()).toEqual([1])

  answer(refusal(500)())
  await vi.waitFor(() => expect(currentToast.value).toBeTruthy())
  await list.load()
  await vi.waitFor(() => expect(service.item).toHaveBeenCalledTimes(3))
  expect(sums()).toEqual([1])
  answer()
})

test.each([
  ['are not reported for an item that is gone', refusal(404), () => {}, undefined, false],
  ['are not reported after the last page was left', refusal(500), () => scope.stop(), undefined, true],
  ['are reported while a page shows the list', refusal(500), () => {}, 'vault.toast.detailsFailed', true],
  [
    'are reported when they come back empty',
    () => ({ data: null }),
    () => {},
    'vault.toast.detailsFailed',
    true,
  ],
])('missing details %s', async (_, reply, meanwhile, toast, isPartial) => {
  meanwhile()
  answer(reply())
  await new Promise(resolve => setTimeout(resolve))
  expect([list.data![0].isPartial, currentToast.value?.title]).toEqual([isPartial, toast])
})

test('after a lost connection the details go on by themselves, and the user is told once', async () => {
  vi.useFakeTimers()
  const noAnswer = () => Promise.reject(new ApiError(0, undefined, ''))
  answer(noAnswer())
  await vi.advanceTimersByTimeAsync(0)
  expect([currentToast.value?.title, list.failed]).toEqual(['vault.toast.loadFailed', true])
  hideToast()
  await vi.advanceTimersByTimeAsync(10_000)
  answer(noAnswer())
  await vi.advanceTimersByTimeAsync(10_000)
  answer()
  await vi.advanceTimersByTimeAsync(0)
  expect([sums(), list.failed, currentToast.value]).toEqual([[1], false, null])
})
