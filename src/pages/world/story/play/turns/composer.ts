import { computed, onScopeDispose, proxyRefs, ref, watch } from 'vue'
import type { Inspiration } from '@/api/modules/story-reader'
import { detectCrisisText } from '@/features/conversation/crisis-text'
import { textAbove, useTypedText } from '@/features/conversation/typed-text'
import { isKeyboardVisible } from '@/platform/keyboard'
import { t } from '@/texts'
import type { Intro } from '../intro/intro'
import type { Play } from '../play'
import type { Inspirations } from './inspirations'
import type { Tiles } from './tiles'
import type { Turns } from './turns'

interface Modules {
  play: Play
  intro: Intro
  turns: Turns
  inspirations: Inspirations
  tiles: Tiles
}

/** The user's turn, from the draft to its request. A turn that fails returns to the draft. */
export function createComposer({ play, intro, turns, inspirations, tiles }: Modules) {
  const draft = useTypedText(() => (play.playId ? `play:${play.playId}` : `story:${play.storyId}`))
  const isFocused = ref(false)
  const careNotice = ref(false)
  const canAdvance = computed(
    () =>
      !turns.isResponding &&
      !play.isStarting &&
      (play.state ? (play.state.status ?? 'playing') === 'playing' : play.castPending),
  )
  const canSend = computed(() => canAdvance.value && !!draft.value.trim())
  const keyboardRaised = computed(() => isFocused.value || isKeyboardVisible.value)
  // A field that is disabled or removed loses the focus without an event.
  watch([() => turns.isResponding, () => play.state?.status], () => (isFocused.value = false))

  /** A failed turn in the field, perhaps of an earlier visit. It goes if the story turns out to show it. */
  let returned = turns.uncertainTurn()
  watch(
    () => play.messages,
    messages => {
      const turn = messages.slice(returned?.index).findLast(({ role }) => role === 'user')
      if (turn && turn.content === returned?.content && draft.value === turn.content) draft.value = ''
    },
  )

  function returnTurn(text: string) {
    if (draft.value.trim()) return
    draft.value = text
    returned = { content: text, index: play.messages.length }
  }

  // The next visit no longer shows a turn that the service has refused.
  onScopeDispose(() => {
    const { pendingTurn } = turns
    if (pendingTurn?.undelivered) draft.value = textAbove(pendingTurn.content, draft.value)
  })

  async function advance(text: string) {
    if (!canAdvance.value) return
    if (draft.value.trim() === text) draft.value = ''
    inspirations.discard()
    let isShown = false
    try {
      isShown = await turns.advance(text)
    } catch (error) {
      tiles.report(error, t('story.loadFail'), () => advance(text))
    }
    if (!isShown) returnTurn(text)
  }

  async function send() {
    if (!canSend.value) return
    const text = draft.value.trim()
    careNotice.value = detectCrisisText(text)
    if (!careNotice.value && (await intro.begin())) await advance(text)
  }

  function pickInspiration({ action, line }: Inspiration) {
    draft.value = [action, line].filter(Boolean).join('\n')
    inspirations.isOpen = false
  }

  return proxyRefs({
    draft,
    isFocused,
    careNotice,
    canSend,
    keyboardRaised,
    send,
    advance,
    returnTurn,
    canAdvance,
    pickInspiration,
  })
}
