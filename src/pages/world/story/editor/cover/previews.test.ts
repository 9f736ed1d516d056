import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { effectScope, ref, shallowRef } from 'vue'
import { exportDrawing } from '@/utils/drawing'
import { useCoverPreviews } from './previews'
import { coverTemplates } from './templates'

vi.mock('@/utils/drawing', async original => ({
  ...(await original<object>()),
  measureText: () => 1,
  exportDrawing: vi.fn(),
}))
const exported = vi.mocked(exportDrawing)
const thumbnailExports = () => exported.mock.calls.filter(([, { scale }]) => scale! < 1).length

beforeEach(() => {
  vi.useFakeTimers()
  // Every export takes 100 ms; the file is named after the background colour.
  exported.mockReset().mockImplementation(async ({ shapes: [background] }) => {
    await new Promise(resolve => setTimeout(resolve, 100))
    return new File([], (background as { fill: string }).fill)
  })
})
afterEach(() => void vi.useRealTimers())

function start() {
  const open = ref(true)
  const current = shallowRef(coverTemplates[0])
  const texts = ref({ title: '雨夜', subtitle: '等你' })
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  return { open, current, texts, previews: scope.run(() => useCoverPreviews(open, current, texts))! }
}

test('thumbnails stop on closing, continue on opening and start again for new texts', async () => {
  const { open, texts, previews } = start()
  await vi.advanceTimersByTimeAsync(550)
  open.value = false
  await vi.runAllTimersAsync()
  expect(previews.thumbnails.size).toBe(5)

  exported.mockClear()
  open.value = true
  await vi.runAllTimersAsync()
  expect([previews.thumbnails.size, thumbnailExports()]).toEqual([30, 25])

  texts.value = { title: '雨夜', subtitle: '不等了' }
  await vi.advanceTimersByTimeAsync(150)
  expect([...previews.thumbnails.keys()]).toEqual(['letter'])
})

test('the cover of an earlier choice never shows', async () => {
  const { current, previews } = start()
  await vi.advanceTimersByTimeAsync(50)
  current.value = coverTemplates[6]
  await vi.advanceTimersByTimeAsync(100)
  expect(previews.cover).toBeUndefined()
  await vi.runAllTimersAsync()
  expect([previews.cover?.name, thumbnailExports()]).toEqual([coverTemplates[6].background, 30])
})

test('an export that never ends fails after 15 s; the cover can be retried, the thumbnail is skipped', async () => {
  const never = new Promise<File>(() => {})
  exported.mockReturnValueOnce(never).mockReturnValueOnce(never)
  const { previews } = start()
  await vi.advanceTimersByTimeAsync(15_050)
  expect(previews.failed).toBe(true)
  previews.retry()
  await vi.runAllTimersAsync()
  expect([previews.failed, !!previews.cover, previews.thumbnails.size]).toEqual([false, true, 29])
})
