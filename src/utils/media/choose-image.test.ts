import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { toValue } from 'vue'
import { countCameras, pickPictures, readPicture } from '@/platform/images'
import { openActionSheet } from '@/shell/dialogs'
import { currentLoading } from '@/shell/loading'
import { pageStack, type Page } from '@/shell/pages'
import { currentToast } from '@/shell/toast'
import { cameraRequest } from './ask-photo'
import { chooseImageWithPermission } from './choose-image'
import { ensurePermission } from '@/utils/app/permissions'

vi.mock('@/utils/app/permissions')
vi.mock('@/platform/images', () => ({
  countCameras: vi.fn(async () => 1),
  pickPictures: vi.fn(async ({ capture = false }) => [capture ? 'phone camera' : 'album']),
  readPicture: vi.fn(async (file: unknown) => file),
  shrinkPicture: async (file: unknown) => `small ${file}`,
}))
beforeEach(() => void pageStack.splice(0, Infinity, { hooks: { unload: [] as (() => void)[] } } as Page))
afterEach(() => vi.resetAllMocks())

test.each([
  ['the album', 0, {}, ['small album']],
  ['the album, in full size', 0, { sizeType: 'original' }, ['album']],
  ['the camera', 1, {}, ['small photo']],
  ['the camera, which the user closes', 1, { closed: true }, []],
  ['the camera, which is refused', 1, { refused: true }, []],
  ['the camera of a phone that the page cannot open', 1, { cameras: 0 }, ['small phone camera']],
  ['neither', -1, {}, []],
] as const)('choosing %s', async (_, index, given, expected) => {
  const {
    closed,
    refused,
    cameras = 1,
    ...options
  } = given as { closed?: true; refused?: true; cameras?: number; sizeType?: 'original' }
  vi.mocked(ensurePermission).mockResolvedValue(!refused)
  vi.mocked(countCameras).mockResolvedValue(cameras)
  const onCancel = vi.fn()
  const files = chooseImageWithPermission({ ...options, onCancel })
  openActionSheet.value!.answer(index)
  if (index === 1 && cameras && !refused) {
    await vi.waitFor(() => expect(cameraRequest.value).not.toBeNull())
    cameraRequest.value!.answer(closed ? undefined : ('photo' as unknown as File))
  }
  expect(await files).toEqual(expected)
  expect(onCancel).toHaveBeenCalledTimes(expected.length ? 0 : 1)
})

test('a camera that is allowed late does not open over another page', async () => {
  let allow = (_: boolean) => {}
  vi.mocked(ensurePermission).mockReturnValue(new Promise(resolve => (allow = resolve)))
  const files = chooseImageWithPermission({ sourceType: 'camera' })
  await vi.waitFor(() => expect(ensurePermission).toHaveBeenCalled())
  pageStack.push({} as Page)
  allow(true)
  expect(await files).toEqual([])
  expect(cameraRequest.value).toBeNull()
  pageStack.pop()
})

test('photos are read two at a time under a mask that counts them, and all but an unreadable one arrive in order', async () => {
  const chosen = ['1', '2', '3', '4'] as unknown as File[]
  vi.mocked(pickPictures).mockResolvedValueOnce(chosen)
  let reading = 0
  const seen: unknown[] = []
  vi.mocked(readPicture).mockImplementation(async file => {
    reading++
    for (let ticks = file === chosen[0] ? 50 : 1; ticks; ticks--) await Promise.resolve()
    seen.push([reading--, toValue(currentLoading.value!.title)])
    return file === chosen[1] ? undefined : file
  })
  const files = await chooseImageWithPermission({ sourceType: 'album', count: 9 })
  expect(files).toEqual(['small 1', 'small 3', 'small 4'])
  expect(seen).toEqual([2, 2, 2, 1].map((count, done) => [count, `common.pleaseWait ${done} / 4`]))
  expect([currentToast.value?.title, currentLoading.value]).toEqual([
    'permission.unreadablePictures',
    undefined,
  ])
})

test('photos that are ready only after their page has closed are dropped', async () => {
  vi.mocked(readPicture).mockImplementationOnce(async file => {
    pageStack.pop()
    return file
  })
  expect(await chooseImageWithPermission({ sourceType: 'album' })).toEqual([])
})

test('a single source skips the choice, and the album no permission', async () => {
  await chooseImageWithPermission({ sourceType: 'album', count: 9 })
  expect(openActionSheet.value).toBeNull()
  expect(ensurePermission).not.toHaveBeenCalled()
  expect(pickPictures).toHaveBeenCalledWith({ count: 9 })
})
