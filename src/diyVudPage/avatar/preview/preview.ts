import { clamp } from '@vueuse/core'
import { computed, proxyRefs, reactive, ref, shallowRef } from 'vue'
import type { Id } from '@/api/call'
import type { EntryRecord } from '@/api/modules/catalogue'
import type { Catalogue } from '@/features/catalogue/lists'
import { entryKey } from '@/features/catalogue/records'
import { exclusive } from '@/utils/async/exclusive'
import { useLoader } from '@/utils/async/loader'

export interface Slide<Entry> {
  /** A copy of the list's entry, completed by its full record. */
  entry: Entry
  galleryIndex: number
}

interface PreviewOptions<Entry extends EntryRecord> {
  query: { id?: string; index?: string }
  catalogue: Catalogue<Entry>
  fetchEntry: (id: Id) => Promise<Entry | null>
  /** An entry has got its full record. */
  onDetail?: (entry: Entry) => void
}

/** One entry a screen: those that a wall has handed over and their further pages, or else the query's entry alone. */
export function createPreview<Entry extends EntryRecord>({
  query,
  catalogue,
  fetchEntry,
  onDetail,
}: PreviewOptions<Entry>) {
  const isShown = (entry: Entry) => entryKey(entry) === query.id
  // The preview that the list was meant for may never have opened.
  const handoff = !query.id || catalogue.handoff?.list.some(isShown) ? catalogue.handoff : undefined
  catalogue.handoff = undefined

  const toSlide = (entry: Entry) => reactive({ entry: { ...entry }, galleryIndex: 0 }) as Slide<Entry>
  const slides = shallowRef((handoff?.list ?? []).map(entry => toSlide(entry)))
  const currentIndex = ref(0)

  const single = useLoader(() => fetchEntry(query.id!), {
    onData(entry) {
      if (!entry) return
      slides.value = [toSlide(entry)]
      details.set(slides.value[0], Promise.resolve())
      onDetail?.(entry)
    },
  })

  const details = new WeakMap<Slide<Entry>, Promise<void>>()

  async function fetchDetail(slide: Slide<Entry>) {
    const detail = await fetchEntry(slide.entry.id)
    if (!detail) return
    Object.assign(slide.entry, detail)
    slide.galleryIndex = 0
    onDetail?.(slide.entry)
  }

  /** Waits for the full record. After a failure the slide keeps what the list said, and the next call asks again. */
  function complete(slide: Slide<Entry>): Promise<void> {
    const known = details.get(slide)
    if (known) return known
    const loading = fetchDetail(slide)
    details.set(slide, loading)
    loading.catch(() => details.delete(slide))
    return loading
  }

  function warmAround() {
    for (const step of [0, 1, -1]) {
      const slide = slides.value[currentIndex.value + step]
      if (slide) complete(slide).catch(() => {})
    }
  }

  const loadMore = exclusive(async () => {
    if (!handoff?.list.length || slides.value.length >= handoff.total) return
    const next = await catalogue.fetchPage(handoff.filters, handoff.page + 1, handoff.limit).catch(() => null)
    if (!next) return // the next change of slide asks again
    const known = new Set(slides.value.map(({ entry }) => entryKey(entry)))
    const added = next.items.filter(entry => !known.has(entryKey(entry)))
    slides.value = [...slides.value, ...added.map(entry => toSlide(entry))]
    handoff.page++
    handoff.total = next.total || handoff.total
    warmAround()
  })

  if (slides.value.length) {
    const found = slides.value.findIndex(({ entry }) => isShown(entry))
    currentIndex.value =
      found < 0 ? clamp(Math.trunc(Number(query.index)) || 0, 0, slides.value.length - 1) : found
    warmAround()
  } else if (query.id) void single.load()

  return proxyRefs({
    slides,
    currentIndex,
    current: computed(() => slides.value.at(currentIndex.value)?.entry),
    single,
    complete,
    show(index: number) {
      if (index === currentIndex.value || !slides.value[index]) return
      currentIndex.value = index
      warmAround()
      if (index >= slides.value.length - 2) void loadMore()
    },
  })
}
export type Preview<Entry extends EntryRecord> = ReturnType<typeof createPreview<Entry>>
