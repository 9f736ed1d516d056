import { computed, proxyRefs, ref } from 'vue'
import { api } from '@/api'
import type { Id } from '@/api/call'
import { defaultStoryEngine, engineText, primaryCharacterLimits } from '@/features/story/engines'
import { fingerprintOf, normalize } from '@/features/story/script'
import { useAppEvent } from '@/shell/events'
import { userStore } from '@/store/user'
import { t } from '@/texts'
import { useLoader } from '@/utils/async/loader'
import { readList } from '@/utils/format/values'
import { waitForLateSave, type UnsavedStory } from './saving/unsaved'

export type Story = ReturnType<typeof createStory>

/** The story being edited: its script, what the service holds of it, and the rules of its engine. */
export function createStory(initialEngine?: string) {
  const id = ref<Id>()
  /** The author, who stays known when the login expires. Undefined for a visitor. */
  const owner = ref(userStore.storageId('') || undefined)
  const engine = ref(initialEngine || defaultStoryEngine)
  const status = ref('draft')
  const script = ref(normalize())
  /** False until a stored story has arrived. Saving before that would overwrite it with an empty script. */
  const isReady = ref(true)
  /** The fingerprint of what was loaded or last saved. */
  const stored = ref('')

  const engines = useLoader(() => api.story.engines())
  void engines.load()
  useAppEvent('user-login', () => {
    owner.value ??= userStore.storageId()
    if (engines.failed) void engines.load()
  })
  const engineMeta = computed(() => readList(engines.data).find(entry => entry?.code === engine.value))

  const detail = useLoader(
    async (storyId: Id) => {
      await waitForLateSave(storyId)
      return api.story.detail(storyId)
    },
    {
      onData(document) {
        engine.value = document?.engine || engine.value
        status.value = document?.status || 'draft'
        script.value = normalize(document?.content)
        stored.value = fingerprintOf(script.value)
        isReady.value = true
      },
    },
  )

  return proxyRefs({
    id,
    owner,
    engine,
    status,
    script,
    isReady,
    stored,
    detail,
    hasChapters: computed(() => engineMeta.value?.hasChapters !== false),
    readerPlaysRole: computed(() => !!engineMeta.value?.readerPlaysRole),
    primaryMax: computed(() => primaryCharacterLimits[engine.value] ?? Infinity),
    isChanged: () => isReady.value && fingerprintOf(script.value) !== stored.value,
    /** Like `t`, in the engine's own wording if it has one. */
    text: (key: `story.${string}`) => engineText(engine.value, key.split('.')[1]) || t(key),
    load(storyId: Id) {
      id.value = storyId
      isReady.value = false
      return detail.load(storyId)
    },
    restore(unsaved: UnsavedStory) {
      id.value = unsaved.id
      owner.value = unsaved.owner ?? owner.value
      status.value = unsaved.status
      script.value = unsaved.script
    },
  })
}
