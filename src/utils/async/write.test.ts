import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ApiError } from '@/api/errors'
import { openConfirm } from '@/shell/dialogs'
import { createOnce, ensureDeleted, sendOnce } from './write'

const lost = () => Object.assign(new ApiError(0, undefined, 'timeout'), { isOutcomeUnknown: true })
const refused = (code: number) => new ApiError(200, { code, data: null }, 'refused')

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** Runs out all pauses between the looks. */
async function settle<T>(result: Promise<T>) {
  const settled = Promise.allSettled([result])
  await vi.runAllTimersAsync()
  return (await settled)[0]
}

test('a refusal is passed on at once; a lost reply is replaced by the record once that is found', async () => {
  const send = vi.fn().mockRejectedValueOnce(refused(500)).mockRejectedValue(lost())
  const find = vi.fn().mockRejectedValueOnce(lost()).mockResolvedValueOnce(undefined).mockResolvedValue('id')
  const write = sendOnce({ send, find })
  expect(await settle(write())).toMatchObject({ reason: { code: 500 } })
  expect(find).not.toHaveBeenCalled()
  expect(await settle(write())).toMatchObject({ value: 'id' })
  expect(find).toHaveBeenCalledTimes(3)
})

test('a login that was declined during a look is not offered again', async () => {
  const find = vi.fn().mockRejectedValue(Object.assign(lost(), { isSettled: true }))
  const write = sendOnce({ send: () => Promise.reject(lost()), find })
  expect(await settle(write())).toMatchObject({ reason: { isOutcomeUnknown: true, isSettled: false } })
  expect(find).toHaveBeenCalledOnce()
})

const [hasIt, lacksIt] = [async () => 'id', async () => undefined]
const isSilent = () => Promise.reject(new ApiError(0, undefined, 'timeout'))
const refuses = () => Promise.reject(refused(500))

test.each<[string, () => Promise<string | undefined>, string, object, number, boolean]>([
  ['the record is there', hasIt, 'a', { value: 'id' }, 1, false],
  ['the record of other entries is there', hasIt, 'b', { value: 'new' }, 2, true],
  ['the record is missing', lacksIt, 'a', { value: 'new' }, 2, false],
  ['the look is refused', refuses, 'a', { value: 'new' }, 2, true],
  ['there is still no connection', isSilent, 'a', { reason: { isOutcomeUnknown: true } }, 1, false],
])('after an unknown outcome, when %s', async (_, find, entry, outcome, sends, isAsked) => {
  const send = vi.fn().mockRejectedValueOnce(lost()).mockResolvedValue('new')
  const look = vi.fn<() => Promise<string | undefined>>(isSilent)
  const write = sendOnce<[string], string>({ send, find: look })
  expect(await settle(write('a'))).toMatchObject({ reason: { isOutcomeUnknown: true } })
  look.mockImplementation(find)
  const again = settle(write(entry))
  await vi.runAllTimersAsync()
  expect(!!openConfirm.value).toBe(isAsked)
  openConfirm.value?.answer(true)
  expect(await again).toMatchObject(outcome)
  expect(send).toHaveBeenCalledTimes(sends)
})

test.each<[string, (sent: { title: string; file?: File }) => unknown, number]>([
  ['the same record', () => {}, 1],
  ['a form that has been corrected', form => (form.title = 'b'), 2],
  ['another file', form => (form.file = new File(['zz'], 'b.txt')), 2],
])('after an unknown outcome, %s', async (_, change, sends) => {
  const send = vi.fn().mockRejectedValueOnce(lost()).mockResolvedValue('new')
  const find = vi.fn<(form: object) => Promise<string | undefined>>(isSilent)
  const write = sendOnce({ send, find })
  const form = { title: 'a', file: new File(['z'], 'a.txt') }
  await settle(write(form))
  find.mockResolvedValue('old')
  change(form)
  const again = settle(write(form))
  await vi.runAllTimersAsync()
  openConfirm.value?.answer(true)
  await again
  expect(find).toHaveBeenLastCalledWith({ title: 'a', file: expect.objectContaining({ name: 'a.txt' }) })
  expect(send).toHaveBeenCalledTimes(sends)
})

test('a creation went through when the list has a new record that is alike', async () => {
  const list = [{ id: 1, name: 'a' }]
  const create = createOnce({
    async send(name: string) {
      list.push({ id: 2, name: 'of another phone' }, { id: 3, name })
      throw lost()
    },
    list: async () => [...list],
    isAlike: (entry, name) => entry.name === name,
  })
  expect(await settle(create('a'))).toMatchObject({ value: { id: 3 } })
})

test('a creation goes out although the list is refused; after a lost reply, again only if the user agrees', async () => {
  const send = vi.fn().mockRejectedValueOnce(lost()).mockResolvedValue({ id: 2 })
  const list = vi.fn<() => Promise<{ id: number }[]>>(refuses)
  const create = createOnce({ send, list })
  expect(await settle(create())).toMatchObject({ reason: { isOutcomeUnknown: true } })
  list.mockResolvedValue([{ id: 1 }])
  const again = settle(create())
  await vi.runAllTimersAsync()
  expect(send).toHaveBeenCalledOnce()
  openConfirm.value!.answer(true)
  expect(await again).toMatchObject({ value: { id: 2 } })
})

test.each([
  ['does not answer', new ApiError(502, undefined, '')],
  ['asks for a login', refused(401)],
])('nothing is created while the service %s', async (_, error) => {
  const send = vi.fn()
  expect(await settle(createOnce({ send, list: () => Promise.reject(error) })())).toMatchObject({
    reason: error,
  })
  expect(send).not.toHaveBeenCalled()
})

test('what is already gone counts as deleted', async () => {
  const answers = [lost(), refused(404)]
  await ensureDeleted(() => Promise.reject(answers.shift()!))
  await expect(ensureDeleted(() => Promise.reject(refused(500)))).rejects.toMatchObject({ code: 500 })
})
