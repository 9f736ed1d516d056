import { computed, proxyRefs, ref, watch } from 'vue'
import { api } from '@/api'
import { readStorage, removeStorage, writeStorage } from '@/platform/storage'
import { showToast } from '@/shell/toast'
import { userStore } from '@/store/user'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { createOptimistic } from '@/utils/async/optimistic'
import { ossImageUrl } from '@/utils/media/images'
import type { Play } from '../play'

export type Background = ReturnType<typeof createBackground>

/** The backdrop: the reader's own picture for this story, else the author's. `coverHint` shows before any response. */
export function createBackground(play: Play, coverHint?: string) {
  /** The object path of the reader's own picture. */
  const own = ref('')
  const url = computed(() => ossImageUrl(own.value || coverHint || play.facts.cover))
  const storageKey = () => `storyReaderBackground:${userStore.storageId('current')}:${play.storyId}`

  function store(path: string) {
    if (path) writeStorage(storageKey(), path)
    else removeStorage(storageKey())
  }

  watch(
    [() => play.storyId, () => play.state],
    ([storyId, state]) => {
      if (!storyId) return
      if (state && 'readerBackground' in state) store(state.readerBackground ?? '')
      own.value = String(readStorage<string>(storageKey()) ?? '')
    },
    { immediate: true },
  )

  const optimistic = createOptimistic<string>()

  /** An empty path restores the author's backdrop. */
  async function change(objectPath: string) {
    async function save() {
      const reply = await api.story.saveReaderBackground({ storyId: play.storyId, objectPath })
      const saved = typeof reply === 'string' ? reply : objectPath
      store(saved)
      showToast(t(saved ? 'story.readBackgroundSaved' : 'story.readBackgroundRestored'), { icon: 'success' })
      return saved
    }
    try {
      await optimistic(play.storyId, {
        from: own.value,
        to: objectPath,
        show: path => (own.value = path),
        save,
      })
    } catch (error) {
      showFailure(error, t('story.readBackgroundSaveFail'))
    }
  }

  return proxyRefs({ own, url, change })
}
