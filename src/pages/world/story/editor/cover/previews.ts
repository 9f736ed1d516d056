import { onScopeDispose, proxyRefs, ref, shallowReactive, shallowRef, watch, type Ref } from 'vue'
import { useCoverRenderer } from './render'
import { coverTemplates, type CoverTemplate } from './templates'
import type { CoverTexts } from './text'

/** Runs one job at a time. Only the latest counts: earlier ones are skipped, or told by `isCurrent` to stop. */
function useRenderQueue() {
  let queue = Promise.resolve()
  let latest = 0
  const cancel = () => void latest++
  onScopeDispose(cancel)

  function run(job: (isCurrent: () => boolean) => Promise<void>) {
    const version = ++latest
    const isCurrent = () => version === latest
    queue = queue.then(async () => {
      await new Promise(resolve => setTimeout(resolve)) // lets the page show the tap first
      if (isCurrent()) await job(isCurrent)
    })
  }
  return { run, cancel }
}

/** Renders the chosen cover and all thumbnails while `open`. Thumbnails are kept until the texts change. */
export function useCoverPreviews(open: Ref<boolean>, current: Ref<CoverTemplate>, texts: Ref<CoverTexts>) {
  const cover = shallowRef<File>()
  const failed = ref(false)
  const thumbnails = shallowReactive(new Map<string, File>())
  const renderFile = useCoverRenderer()
  const coverQueue = useRenderQueue()
  const thumbnailQueue = useRenderQueue()
  const contentKey = () => JSON.stringify(texts.value)
  let thumbnailsKey = ''

  const render = (template: CoverTemplate, thumbnail: boolean) =>
    renderFile(template, texts.value, thumbnail).catch(() => undefined)

  function renderPreview() {
    cover.value = undefined
    failed.value = false
    coverQueue.run(async isCurrent => {
      const file = await render(current.value, false)
      if (!isCurrent()) return
      cover.value = file
      failed.value = !file
    })
  }

  function renderThumbnails() {
    if (thumbnailsKey !== contentKey()) thumbnails.clear()
    thumbnailsKey = contentKey()
    thumbnailQueue.run(async isCurrent => {
      for (const template of coverTemplates.filter(({ id }) => !thumbnails.has(id))) {
        const file = await render(template, true)
        if (!isCurrent()) return
        if (file) thumbnails.set(template.id, file)
      }
    })
  }

  const immediate = { immediate: true }
  watch([open, contentKey, current], () => (open.value ? renderPreview() : coverQueue.cancel()), immediate)
  watch([open, contentKey], () => (open.value ? renderThumbnails() : thumbnailQueue.cancel()), immediate)

  return proxyRefs({
    cover,
    failed,
    thumbnails,
    retry() {
      if (failed.value) renderPreview()
    },
  })
}
