import { computed, getCurrentScope, proxyRefs, ref, shallowRef, watch } from 'vue'
import { api } from '@/api'
import type { Id } from '@/api/call'
import { failureCode } from '@/api/errors'
import type { StoryMessage, StoryPlayState } from '@/api/modules/story-reader'
import { t } from '@/texts'
import { usePolling } from '@/utils/async/polling'
import { sendOnce } from '@/utils/async/write'
import { readList } from '@/utils/format/values'
import type { Play } from '../play'
import { findGeneratedMessage, lastNarrationOf, messageKey } from '../text/messages'
import type { Scroll } from '../text/scroll'
import type { Typewriter } from '../text/typewriter'
import type { Tiles } from './tiles'
import { createUnanswered, type PendingTurn } from './unanswered'

export type Turns = ReturnType<typeof createTurns>

const undeliveredCode = 55004

interface Modules {
  play: Play
  typewriter: Pick<Typewriter, 'key' | 'start' | 'stop'>
  scroll: Pick<Scroll, 'scrollToEnd'>
  tiles: Tiles
  /** Puts a turn that the service lacks back into the field. */
  returnTurn: (text: string) => void
}

/** The requests that move the story on. Only one runs at a time, and none while a narration is being typed. */
export function createTurns({ play, typewriter, scroll, tiles, returnTurn }: Modules) {
  const scope = getCurrentScope()!
  const advancing = ref(false)
  const pendingTurn = shallowRef<PendingTurn>()
  const isResponding = computed(() => advancing.value || !!typewriter.key)
  const forkOptions = computed(() => {
    const isAnswered = pendingTurn.value && !pendingTurn.value.undelivered
    return play.state?.fork?.active && !isAnswered ? readList(play.state.fork.options) : []
  })

  // What is being typed may be gone from a newer state, and the composer waits for it.
  watch(() => play.state, typewriter.stop, { flush: 'sync' })

  const unanswered = createUnanswered(play)

  /** The state of the play, if it has another last narration than the one that is shown. */
  async function findNarration() {
    const state = await api.story.playState(play.playId)
    return state && lastNarrationOf(readList(state.messages)) !== lastNarrationOf(play.messages)
      ? state
      : undefined
  }

  /** A lost narration that turns up is shown instead of sending the next request. */
  const write = (send: () => Promise<StoryPlayState | null>) =>
    sendOnce({
      send,
      async find() {
        const state = await findNarration()
        if (!state && unanswered.isBeingWritten()) throw new Error('The service may still be writing')
        return state
      },
      memory: {
        read: () => unanswered.read() && [],
        keep: () => unanswered.keep(pendingTurn.value),
        forget: unanswered.forget,
      },
    })()

  /** Shows a state, and types the narration that it has more than the messages `before`. */
  function show(state: StoryPlayState, before: StoryMessage[]) {
    const messages = readList(state.messages)
    const index = findGeneratedMessage(before, messages)
    pendingTurn.value = undefined
    play.applyState(state)
    // In the same step, so that the whole text never flashes.
    if (messages[index]?.content)
      typewriter.start(messageKey(messages[index], index), messages[index].content)
  }

  /** Shows the state that `request` returns and types its new narration. Rejects as the request does. */
  async function generate(request: () => Promise<StoryPlayState | null>) {
    const before = play.messages
    advancing.value = true
    scroll.scrollToEnd()
    try {
      const state = await play.change(() => write(request))
      if (!state) throw new Error('The response has no play')
      show(state, before)
    } catch (error) {
      unanswered.noteFailure()
      throw error
    } finally {
      advancing.value = false
    }
  }

  /** Waits for the narration that was asked for before this page opened. */
  const earlier = usePolling(
    async () => ({ isOver: !unanswered.isAwaited(), state: await findNarration() }),
    {
      interval: 3000,
      pauseWhenHidden: true,
      onData({ isOver, state }) {
        if (!state && !isOver) return
        earlier.stop()
        advancing.value = false
        if (state) {
          unanswered.forget()
          return show(state, play.messages)
        }
        unanswered.noteFailure()
        const turn = pendingTurn.value
        pendingTurn.value = undefined
        if (turn) returnTurn(turn.content)
      },
    },
  )
  watch(
    () => play.state,
    () => {
      const request = unanswered.read()
      if (request?.lastNarration !== lastNarrationOf(play.messages)) return unanswered.forget()
      if (request.hasFailed) return
      pendingTurn.value = request.turn
      play.isReading = advancing.value = true
      earlier.start()
    },
    { once: true },
  )

  /** False when it did not run or has failed; the user has then been told why. */
  async function run(request: () => Promise<StoryPlayState | null>, retry?: () => unknown): Promise<boolean> {
    if (isResponding.value) return false
    try {
      await generate(request)
      return true
    } catch (error) {
      tiles.report(error, t('story.loadFail'), retry)
      return false
    }
  }

  /** Whether the turn is shown now, perhaps as undelivered. Rejects as the request does. */
  async function advance(userInput: string): Promise<boolean> {
    const turn = { content: userInput, index: play.messages.length }
    let isSent = false
    pendingTurn.value = turn
    try {
      await generate(() => {
        isSent = true
        return api.story.advance({ playId: Number(play.playId), userInput })
      })
      return isSent || play.messages.findLast(({ role }) => role === 'user')?.content === userInput
    } catch (error) {
      // A page that has closed cannot show it.
      const isHeldBack = failureCode(error) === undeliveredCode && scope.active
      pendingTurn.value = isHeldBack ? { ...turn, undelivered: true } : undefined
      if (!isHeldBack) throw error
      return true
    }
  }

  const fastForward = async (): Promise<boolean> =>
    !play.isFinished && run(() => api.story.fastForward(play.playId), fastForward)
  const regenerate = (messageId: Id): Promise<boolean> =>
    run(
      () => api.story.regenerateMessage(messageId),
      () => regenerate(messageId),
    )

  /** A picked version shows whole. */
  async function stepVersion(messageId: Id, delta: -1 | 1) {
    if (isResponding.value) return
    advancing.value = true
    try {
      const versions = await api.story.messageVersions(messageId)
      const shown = versions.findIndex(({ current }) => current)
      const target = versions[Math.max(0, shown) + delta]
      if (target) play.applyState(await play.change(() => api.story.pickMessageVersion(target.id)))
    } catch (error) {
      tiles.report(error, t('story.loadFail'))
    } finally {
      advancing.value = false
    }
  }

  return proxyRefs({
    advancing,
    isResponding,
    pendingTurn,
    forkOptions,
    /** The user's latest turn, if it is not known whether the service has it. */
    uncertainTurn: () => unanswered.read()?.turn,
    run,
    advance,
    fastForward,
    regenerate,
    stepVersion,
  })
}
