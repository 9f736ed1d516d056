import { computed, proxyRefs, ref, shallowRef } from 'vue'
import { api } from '@/api'
import { failureText } from '@/api/errors'
import { requireLogin } from '@/api/login'
import type { Castings, StoryPlayState } from '@/api/modules/story-reader'
import { createPlayStart } from '@/features/story/start-play'
import type { PageQuery } from '@/shell/routes'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { exclusive } from '@/utils/async/exclusive'
import { useLoader } from '@/utils/async/loader'
import { readList } from '@/utils/format/values'
import { storyFacts, type Facts } from './facts'

export const playRoute = 'pages/world/story/play/index'

export type Play = ReturnType<typeof createPlay>

const hasBegun = ({ status, started, hasStarted, messages }: StoryPlayState) =>
  status === 'chapter_end' ||
  status === 'finished' ||
  !!(started || hasStarted) ||
  readList(messages).some(({ role }) => role === 'user')

/** Keeps the previous record while nothing in it has changed, so that what is derived from it is not built again. */
const unlessEqual = <Value>(next: Value, previous?: Value) =>
  previous && JSON.stringify(next) === JSON.stringify(previous) ? previous : next

/** The story and its play as the service has them, and whether the intro has been left. */
export function createPlay(query: PageQuery<typeof playRoute>) {
  const { agentId } = query
  const isPreview = query.preview === '1'
  const playId = ref(query.playId ?? '')
  const storyId = ref(query.storyId ?? '')
  const state = shallowRef<StoryPlayState>()
  /** Once set, it stays: the page never returns to the intro. */
  const isReading = ref(false)
  const starting = ref(false)
  const commentCount = ref(0)

  async function requestDetail() {
    const data = await api.story.readerDetail(storyId.value, {
      agentId,
      trial: query.trial === '1' ? 1 : undefined,
    })
    if (!data) throw new Error('The response has no story')
    return data
  }
  const detail = useLoader(requestDetail, {
    onData: data => (commentCount.value = Number(data.commentCount) || 0),
  })
  const document = useLoader(() => api.story.detail(storyId.value))

  const isTrial = computed(() => query.trial === '1' || !!(state.value?.trial || detail.data?.trial))
  const facts = computed<Facts>(previous =>
    unlessEqual(
      storyFacts({
        state: state.value,
        detail: detail.data,
        document: document.data,
        isTrial: isTrial.value,
      }),
      previous,
    ),
  )
  /** No play exists yet: this page creates it with the castings. */
  const castPending = computed(() => !playId.value && !isTrial.value && !isPreview)

  function loadDetail() {
    if (!storyId.value || detail.loading || detail.data) return
    void detail.load()
    if (!document.data) void document.load()
  }

  function applyState(next?: StoryPlayState | null, { keepIntro = false } = {}) {
    if (!next) return
    stateLoader.cancel() // its response may be older than this one
    state.value = next
    playId.value ||= String(next.playId ?? '')
    storyId.value ||= String(next.storyId ?? next.story?.id ?? '')
    loadDetail()
    if (!keepIntro && hasBegun(next)) isReading.value = true
  }

  async function requestState() {
    const next = await (playId.value
      ? api.story.playState(playId.value)
      : api.story.trialStart(storyId.value))
    if (!next || !(playId.value || next.playId)) throw new Error('The response has no play')
    return next
  }
  const stateLoader = useLoader(requestState, {
    // A trial opens on the intro, and a user who comes back to the intro stays there.
    onData: (next): void => applyState(next, { keepIntro: !playId.value || !!state.value }),
    onError: error => state.value && showFailure(error, t('story.loadFail')),
  })

  /**
   * Sends a request that changes the play, and returns the state after it. When another state has been shown meanwhile,
   * the reply may be older than that, and the state is loaded.
   */
  async function change(request: () => Promise<StoryPlayState | null>): Promise<StoryPlayState | null> {
    const shown = state.value
    const reply = await request()
    return state.value === shown ? reply : change(() => requestState().catch(() => reply))
  }

  function load() {
    loadDetail()
    const startsTrial = isTrial.value && storyId.value && !stateLoader.loading
    if (!isPreview && (playId.value || startsTrial)) void stateLoader.load()
  }

  /** Why there is nothing to show, if that is so. */
  const failure = computed(() => {
    if (state.value) return undefined
    const fallback = t(stateLoader.failed && !playId.value ? 'story.trialFail' : 'story.loadFail')
    const error = stateLoader.error ?? (castPending.value || isPreview ? detail.error : undefined)
    if (error || (!storyId.value && !playId.value)) return { error, text: failureText(error, fallback) }
    return undefined
  })

  const sendStart = createPlayStart(() => detail.data?.activePlayId)
  const start = exclusive(starting, async (castings: Castings) => {
    if (!(await requireLogin())) return
    try {
      const next = await sendStart(storyId.value, agentId, castings)
      if (next?.playId) applyState(next)
      else showToast(t('story.startFail'), { icon: 'error' })
    } catch (error) {
      showFailure(error, t('story.startFail'))
    }
  })

  /** Leaves the intro, after creating the play if there is none. False when that is not possible now. */
  async function begin(castings: Castings): Promise<boolean> {
    if (castPending.value) await start(castings)
    if (state.value) isReading.value = true
    return isReading.value
  }

  return proxyRefs({
    agentId,
    playId,
    storyId,
    state,
    detail: computed(() => detail.data),
    facts,
    title: computed(() => facts.value.title || t('story.untitled')),
    messages: computed(() => readList(state.value?.messages)),
    commentCount,
    isPreview,
    isTrial,
    isReading,
    isFinished: computed(() => state.value?.status === 'finished'),
    isFreeform: computed(() => !!state.value?.freeform || state.value?.chapterCount === 0),
    castPending,
    isStarting: computed(() => starting.value || (!playId.value && stateLoader.loading)),
    failure,
    load,
    applyState,
    change,
    begin,
  })
}
