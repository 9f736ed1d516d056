import { proxyRefs, ref, watch } from 'vue'
import { api } from '@/api'
import { useLayerBack } from '@/components/ui/modal'
import { t } from '@/texts'
import { useLoader } from '@/utils/async/loader'
import { readList } from '@/utils/format/values'
import type { Play } from '../play'
import type { Tiles } from './tiles'

export type Inspirations = ReturnType<typeof createInspirations>

/** Suggestions for the user's next turn. */
export function createInspirations(play: Play, tiles: Tiles) {
  const isOpen = ref(false)
  useLayerBack(
    () => isOpen.value,
    () => (isOpen.value = false),
  )

  const cards = useLoader(
    async () => {
      const list = await (play.playId ? api.story.inspire(play.playId) : api.story.inspirePre(play.storyId))
      return readList(list).filter(card => card?.line || card?.action)
    },
    { onError: (error): void => tiles.report(error, t('story.inspoFail'), load) },
  )

  function load(): void {
    if (cards.loading) return
    cards.data = undefined
    void cards.load()
  }

  function toggle() {
    isOpen.value = !isOpen.value
    if (isOpen.value && !cards.data?.length) load()
  }

  /** Also drops a running request, whose suggestions would answer the previous passage. */
  function discard() {
    isOpen.value = false
    cards.cancel()
    cards.data = undefined
  }

  // The panel goes with the composer, and a new chapter needs new suggestions.
  watch(
    () => play.state?.status,
    status => status !== 'playing' && discard(),
  )

  return proxyRefs({ isOpen, cards, load, toggle, discard })
}
