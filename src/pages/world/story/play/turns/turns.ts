import { computed, proxyRefs, ref, shallowRef } from 'vue'
import { api } from '@/api'
import type { Id } from '@/api/call'
import { failureCode } from '@/api/http'
import type { StoryPlayState } from '@/api/modules/story-reader'
import { t } from '@/texts'
import { readList } from '@/utils/format/values'
import type { Play } from '../play'
import { findGeneratedMessage, messageKey } from '../text/messages'
import type { Scroll } from '../text/scroll'
import type { Typewriter } from '../text/typewriter'
import type { Tiles } from './tiles'

export type Turns = ReturnType<typeof createTurns>

const undeliveredCode = 55004

interface Modules {
  play: Play
  typewriter: Pick<Typewriter, 'key' | 'start'>
  scroll: Pick<Scroll, 'scrollToEnd'>
  tiles: Tiles
}

/** The requests that move the story on. Only one runs at a time, and none while a narration is being typed. */
export function createTurns({ play, typewriter, scroll, tiles }: Modules) {
  const advancing = ref(false)
  /** The user's turn, shown before the service has it. */
  const pendingTurn = shallowRef<{ content: string; undelivered?: boolean }>()
  const isResponding = computed(() => advancing.value || !!typewriter.key)
  const forkOptions = computed(() => {
    const isAnswered = pendingTurn.value && !pendingTurn.value.undelivered
    return play.state?.fork?.active && !isAnswered ? readList(play.state.fork.options) : []
  })

  /** Shows the state that `request` returns and types its new narration. Rejects as the request does. */
  async function generate(request: () => Promise<StoryPlayState | null>) {
    const before = play.messages
    advancing.value = true
    scroll.scrollToEnd()
    try {
      const state = await request()
      if (!state) throw new Error('The response has no play')
      const messages = readList(state.messages)
      const index = findGeneratedMessage(before, messages)
      // Started before the state is shown, so that the whole text never flashes.
      if (messages[index]?.content)
        typewriter.start(messageKey(messages[index], index), messages[index].content)
      pendingTurn.value = undefined
      play.applyState(state)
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

  /** Rejects when the turn failed and is no longer shown. */
  async function advance(userInput: string) {
    pendingTurn.value = { content: userInput }
    try {
      await generate(() => api.story.advance({ playId: Number(play.playId), userInput }))
    } catch (error) {
      const isHeldBack = failureCode(error) === undeliveredCode
      pendingTurn.value = isHeldBack ? { content: userInput, undelivered: true } : undefined
      if (!isHeldBack) throw error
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
      if (target) play.applyState(await api.story.pickMessageVersion(target.id))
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
