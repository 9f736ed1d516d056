import { afterEach, expect, test, vi } from 'vitest'
import { countCameras, pickPictures } from '@/platform/images'
import { openActionSheet } from '@/shell/dialogs'
import { cameraRequest, chooseImageWithPermission } from './choose-image'
import { ensurePermission } from '@/utils/app/permissions'

vi.mock('@/utils/app/permissions')
vi.mock('@/platform/images', () => ({
  countCameras: vi.fn(async () => 1),
  pickPictures: vi.fn(async ({ capture = false }) => [capture ? 'phone camera' : 'album']),
  shrinkPicture: async (file: unknown) => `small ${file}`,
}))
afterEach(() => vi.clearAllMocks())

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
  const onRefused = vi.fn()
  const files = chooseImageWithPermission({ ...options, onRefused })
  openActionSheet.value!.answer(index)
  if (index === 1 && cameras && !refused) {
    await vi.waitFor(() => expect(cameraRequest.value).not.toBeNull())
    cameraRequest.value!.answer(closed ? undefined : ('photo' as unknown as File))
  }
  expect(await files).toEqual(expected)
  expect(onRefused).toHaveBeenCalledTimes(refused ? 1 : 0)
})

test('a single source skips the choice, and the album no permission', async () => {
  await chooseImageWithPermission({ sourceType: 'album', count: 9 })
  expect(openActionSheet.value).toBeNull()
  expect(ensurePermission).not.toHaveBeenCalled()
  expect(pickPictures).toHaveBeenCalledWith({ count: 9 })
})
