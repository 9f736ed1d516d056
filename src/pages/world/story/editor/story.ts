import { computed, proxyRefs, ref, watch } from 'vue'
import { api } from '@/api'
import type { Id } from '@/api/call'
import type { StoryDocument } from '@/api/modules/story'
import { defaultStoryEngine, engineText, primaryCharacterLimits } from '@/features/story/engines'
import { fetchOwnStory } from '@/features/story/own-stories'
import { fingerprintOf, normalize, renewFingerprint } from '@/features/story/script'
import { randomId } from '@/platform/random'
import { askAction } from '@/shell/dialogs'
import { useAppEvent } from '@/shell/events'
import { onPageShow, useClosePage, usePageQuery, useSetPageQuery } from '@/shell/pages'
import { dropStory, findUnsavedStory, waitingStories, type UnsavedStory } from '@/store/unsaved-stories'
import { t } from '@/texts'
import { useLoader } from '@/utils/async/loader'
import { readList } from '@/utils/format/values'
import { runningSave } from './saving/saves'

export type Story = ReturnType<typeof createStory>

/** The story being edited: its script, what the service holds of it, and the rules of its engine. */
export function createStory() {
  const route = 'pages/world/story/editor/index'
  const query = usePageQuery(route)
  const setQuery = useSetPageQuery(route)
  const closePage = useClosePage()
  if (!query.id && !query.draft) setQuery({ draft: randomId() })

  const id = ref<Id | undefined>(query.id)
  watch(id, saved => setQuery({ id: String(saved) }))
  const engine = ref(query.engine || defaultStoryEngine)
  const status = ref('draft')
  const script = ref(normalize())
  /** False until the text has arrived. Saving before that would overwrite it with an empty script. */
  const isReady = ref(false)
  /** The fingerprint of what was loaded or last saved. */
  const stored = ref('')
  /** As in `UnsavedStory`. */
  const sent = ref('')
  /** Under which the unsaved text is kept on the device. */
  const key = () => String(id.value ?? query.draft)
  const isChanged = () => isReady.value && fingerprintOf(script.value) !== stored.value

  const engines = useLoader(() => api.story.engines())
  void engines.load()
  useAppEvent('user-login', () => engines.failed && void engines.load())
  const engineMeta = computed(() => readList(engines.data).find(entry => entry?.code === engine.value))

  const loader = useLoader(
    async () => {
      await runningSave(key()) // perhaps of the editor that had this story before
      return id.value === undefined ? undefined : fetchOwnStory(id.value)
    },
    { onData: document => void start(document) },
  )
  void loader.load()
  // It may have been changed on another device.
  onPageShow(() => id.value !== undefined && isReady.value && !isChanged() && void loader.load())

  /** Goes on with a text that the service does not have. */
  function resume(unsaved: UnsavedStory) {
    engine.value = unsaved.engine
    script.value = normalize(unsaved.script)
    sent.value = renewFingerprint(unsaved.sent)
    if (id.value === undefined) setQuery({ draft: unsaved.key })
  }

  function show(document: StoryDocument) {
    engine.value = document.engine || engine.value
    status.value = document.status || 'draft'
    const loaded = normalize(document.content)
    if (fingerprintOf(loaded) === stored.value) return
    script.value = loaded
    stored.value = fingerprintOf(loaded)
  }

  /** Whether the service still has the text that this one is based on, or this one itself. */
  const isUpToDate = ({ base, sent, script }: UnsavedStory) =>
    [renewFingerprint(base), renewFingerprint(sent), fingerprintOf(normalize(script))].includes(stored.value)

  async function start(document?: StoryDocument) {
    if (document && !isChanged()) show(document)
    if (isReady.value) return
    const own = findUnsavedStory(key())
    const isOffered = ({ key, isComposed }: UnsavedStory) => !isComposed && !runningSave(key)
    const offered = own ?? (document ? undefined : waitingStories().find(isOffered))
    if (own && isUpToDate(own)) resume(own)
    else if (offered) {
      const title = offered.script.title || t('story.untitled')
      const choice = await askAction({
        title: t(own ? 'story.newerTip' : 'story.unsavedTip', [title]),
        items: [t('story.unsavedResume'), { text: t('story.unsavedDiscard'), tone: 'danger' }],
        cancelText: t('story.tileSheetLater'),
      })
      if (choice === 0) resume(offered)
      else if (choice === 1) dropStory(offered.key)
      else if (own) return closePage() // undecided: going on would replace one of the two texts
    }
    isReady.value = true
  }

  return proxyRefs({
    id,
    engine,
    status,
    script,
    isReady,
    stored,
    sent,
    loader,
    key,
    isChanged,
    hasChapters: computed(() => engineMeta.value?.hasChapters !== false),
    readerPlaysRole: computed(() => !!engineMeta.value?.readerPlaysRole),
    primaryMax: computed(() => primaryCharacterLimits[engine.value] ?? Infinity),
    /** Like `t`, in the engine's own wording if it has one. */
    text: (key: `story.${string}`) => engineText(engine.value, key.split('.')[1]) || t(key),
  })
}
