import { computed, proxyRefs, ref, shallowRef, watch } from 'vue'
import { api } from '@/api'
import { writing, type Id } from '@/api/call'
import { failureCode } from '@/api/errors'
import type { StoryPlayState } from '@/api/modules/story-reader'
import { t } from '@/texts'
import { sendOnce } from '@/utils/async/write'
import { readList } from '@/utils/format/values'
import type { Play } from '../play'
import { findGeneratedMessage, messageKey, narrationsOf } from '../text/messages'
import type { Scroll } from '../text/scroll'
import type { Typewriter } from '../text/typewriter'
import type { Tiles } from './tiles'

export type Turns = ReturnType<typeof createTurns>

const undeliveredCode = 55004

interface Modules {
  play: Play
  typewriter: Pick<Typewriter, 'key' | 'start' | 'stop'>
  scroll: Pick<Scroll, 'scrollToEnd'>
  tiles: Tiles
}

/** The requests that move the story on. Only one runs at a time, and none while a narration is being typed. */
export function createTurns({ play, typewriter, scroll, tiles }: Modules) {
  const advancing = ref(false)
  /** The user's turn, shown at its place among the messages before the service has it. */
  const pendingTurn = shallowRef<{ content: string; index: number; undelivered?: boolean }>()
  const isResponding = computed(() => advancing.value || !!typewriter.key)
  const forkOptions = computed(() => {
    const isAnswered = pendingTurn.value && !pendingTurn.value.undelivered
    return play.state?.fork?.active && !isAnswered ? readList(play.state.fork.options) : []
  })

  // What is being typed may be gone from a newer state, and the composer waits for it.
  watch(() => play.state, typewriter.stop, { flush: 'sync' })

  /** When the last request was sent, and what was shown then. */
  let last = { time: 0, narrations: '' }

  /** A lost narration that turns up is shown instead of sending the next request. */
  const write = sendOnce({
    send(request: () => Promise<StoryPlayState | null>) {
      last = { time: Date.now(), narrations: narrationsOf(play.messages) }
      return request()
    },
    async find() {
      const state = await api.story.playState(play.playId)
      const shown = narrationsOf(play.messages)
      if (state && narrationsOf(readList(state.messages)) !== shown) return state
      if (shown === last.narrations && Date.now() < last.time + writing.timeout)
        throw new Error('The service may still be writing')
    },
  })

  /** Shows the state that `request` returns and types its new narration. Rejects as the request does. */
  async function generate(request: () => Promise<StoryPlayState | null>) {
    const before = play.messages
    advancing.value = true
    scroll.scrollToEnd()
    try {
      const state = await play.change(() => write(request))
      if (!state) throw new Error('The response has no play')
      const messages = readList(state.messages)
      const index = findGeneratedMessage(before, messages)
      pendingTurn.value = undefined
      play.applyState(state)
      // In the same step, so that the whole text never flashes.
      if (messages[index]?.content)
        typewriter.start(messageKey(messages[index], index), messages[index].content)
    } finally {
      advancing.value = false
    }
  }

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
      const isHeldBack = failureCode(error) === undeliveredCode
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
  const editUserMessage = (messageId: Id, content: string) =>
    run(() => api.story.editMessage({ messageId, content }))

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
    advance,
    fastForward,
    regenerate,
    editUserMessage,
    stepVersion,
  })
}
