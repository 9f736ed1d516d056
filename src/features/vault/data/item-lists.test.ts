import { effectScope, type EffectScope } from 'vue'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ApiError } from '@/api/errors'
import type { VaultItemRecord } from '@/api/modules/vault'
import { currentToast, hideToast } from '@/shell/toast'
import { hideDeletedItem, vaultLists, type ItemList } from './item-lists'

const service = vi.hoisted(() => ({
  records: [] as VaultItemRecord[],
  item: vi.fn<(id: unknown) => Promise<unknown>>(),
}))
vi.mock('@/texts', () => ({ t: (key: string) => key }))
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
  service.item.mockReset()
})

const refusal = (code: number) => () => Promise.reject(new ApiError(200, { code, msg: '', data: null }, ''))

test('a pull keeps the known details on show until the new ones arrive, also after a refusal', async () => {
  expect(sums()).toEqual(['—'])
  answer()
  await vi.waitFor(() => expect(sums()).toEqual([1]))
  await list.reload()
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
  ['are not reported for an item that is gone', refusal(404), () => {}, undefined],
  ['are not reported after the last page was left', refusal(500), () => scope.stop(), undefined],
  ['are reported while a page shows the list', refusal(500), () => {}, 'vault.toast.detailsFailed'],
  ['are reported when they come back empty', () => ({ data: null }), () => {}, 'vault.toast.detailsFailed'],
])('missing details %s, and the list entry has to do', async (_, reply, meanwhile, toast) => {
  meanwhile()
  answer(reply())
  await new Promise(resolve => setTimeout(resolve))
  expect([list.data![0].isPartial, currentToast.value?.title]).toEqual([false, toast])
})
