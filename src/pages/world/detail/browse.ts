import { computed, proxyRefs, reactive, ref } from 'vue'
import type { BrowseContextEntry } from '@/features/world/browse-context'
import { describeError } from '@/platform/log'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { useLoader } from '@/utils/async/loader'
import { useTimer } from '@/utils/async/timer'
import type { DollDetail } from './doll-detail'

export type Browse = ReturnType<typeof createBrowse>
/** 1 is the next doll, -1 the previous one. */
type Step = 1 | -1

const slideMs = 250

/** Whether a released vertical drag changes the doll. */
export const isBrowseSwipe = ({ deltaX, deltaY }: { deltaX: number; deltaY: number }) =>
  Math.abs(deltaY) >= 72 && Math.abs(deltaY) > 1.15 * Math.abs(deltaX)

/** Moves through a list of dolls, and keeps the details of the current one, one before it and two after it. */
export function createBrowse(
  entries: BrowseContextEntry[],
  startIndex: number,
  request: (entry: BrowseContextEntry) => Promise<DollDetail>,
) {
  const index = ref(startIndex)
  /** By position in `entries`. */
  const cache = reactive(new Map<number, DollDetail>())
  const tasks = new Map<number, Promise<unknown>>()
  /** From the release of a swipe until its doll is in place or has failed to load. */
  const switching = ref(false)
  /** The step that the page is sliding by; 0 at rest. */
  const sliding = ref(0)
  const timer = useTimer()

  const isNear = (at: number) => at >= index.value - 1 && at <= index.value + 2

  async function fetchDetail(at: number) {
    const detail = await request(entries[at])
    if (isNear(at)) cache.set(at, detail)
  }

  /** Callers that want the same doll share one request. */
  async function ensureDetail(at: number) {
    if (cache.has(at)) return
    if (!tasks.has(at))
      tasks.set(
        at,
        fetchDetail(at).finally(() => tasks.delete(at)),
      )
    await tasks.get(at)
  }

  function preload(...steps: number[]) {
    for (const at of steps.map(step => index.value + step))
      if (entries[at])
        ensureDetail(at).catch(error => console.warn('[detail] preload failed', describeError(error)))
  }
  const preloadNearby = () => preload(-1, 1, 2)

  const first = useLoader(() => ensureDetail(index.value), { onData: preloadNearby })

  /** `isStillWanted` is asked once the doll has loaded: a dialog opened meanwhile must keep its doll. */
  async function switchBy(step: Step, isStillWanted = () => true) {
    const target = index.value + step
    if (switching.value || !entries[target]) return
    switching.value = true
    await ensureDetail(target).catch(error => isStillWanted() && showFailure(error, t('world.loadFailed')))
    switching.value = cache.has(target) && isStillWanted()
    if (!switching.value) return
    sliding.value = step
    timer.start(slideMs, () => {
      index.value = target
      sliding.value = 0
      switching.value = false
      for (const at of cache.keys()) if (!isNear(at)) cache.delete(at)
      preloadNearby()
    })
  }

  const current = computed(() => cache.get(index.value))

  return proxyRefs({
    first,
    current,
    sliding,
    /** The loaded dolls, each with its distance from the current one. */
    stages: computed(() => [...cache].map(([at, doll]) => ({ doll, distance: at - index.value }))),
    canSwipe: computed(() => entries.length > 1 && !!current.value && !switching.value),
    isReady: (step: Step) => cache.has(index.value + step),
    preload,
    switchBy,
    /** Loads the current doll again; after a failure it stays as it is. */
    refresh: () => fetchDetail(index.value).catch(() => {}),
  })
}
