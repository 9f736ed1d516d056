/*
 * Decides whether the model and its action bar show during a call, and plays the chosen actions on
 * the stage. The stage may be null, so each action reports whether it was accepted; only then do
 * the marked action, the panel and the chip change. One timer ends the chip. Config and call are
 * read through computed values, so a change in either updates visibility.
 */
import { computed, proxyRefs, ref, shallowRef, watch, type Ref } from 'vue'
import type { ChatConfig } from '@/api/modules/agent'
import type { Call } from '@/features/call/current-call'
import type { ActionKind } from '@/features/live2d/action-map'
import { agentHasLive2d, live2dUrlOf } from '@/features/live2d/live2d-config'
import type { MotionTarget } from '@/features/live2d/renderer/motions'
import { normalizeTransform } from '@/features/live2d/transform'
import { describeError } from '@/platform/log'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { useTimer } from '@/utils/async/timer'
import { readObject } from '@/utils/format/values'
import { actionOptionsOf, type Live2dActionOption } from './options'

const chipDuration = 3500

interface Stage {
  setSpeaking(speaking: boolean): void
  playMotion(target: MotionTarget): boolean
  playExpression(name: string): boolean
}

export type Presence = ReturnType<typeof createPresence>

/** The doll's Live2D model during a call, and the actions that the user plays on it. */
export function createPresence(
  call: Pick<Call, 'phase' | 'speaking'> | undefined,
  config: Ref<ChatConfig>,
  stage: Readonly<Ref<Stage | null>>,
) {
  // Nothing here sets it back, so after a failed load the model stays hidden for as long as this
  // object is used.
  const loadFailed = ref(false)
  const actionPanel = ref<ActionKind>()
  // Shallow, so that it holds the very option that was played and can be compared with the list by
  // identity; a deep ref would return a proxy.
  const activeAction = shallowRef<Live2dActionOption>()
  const chipText = ref('')
  const chipTimer = useTimer()

  const visible = computed(() => !loadFailed.value && agentHasLive2d(config.value))
  const showActionBar = computed(() => visible.value && call?.phase === 'in_call')
  // Runs when the bar appears as well as when it goes, so a panel left open before a reconnection
  // does not come back with it.
  watch(showActionBar, () => (actionPanel.value = undefined))
  // The stage is watched too: one that becomes ready while the doll is already speaking gets the
  // current state at once.
  watch([stage, () => call?.speaking], ([stage, speaking = false]) => stage?.setSpeaking(speaking))

  function play(option: Live2dActionOption) {
    const { kind, label, name } = option
    const isSent = kind === 'motions' ? stage.value?.playMotion(option) : stage.value?.playExpression(name)
    // Without a stage the result is undefined, which also counts as refused. The earlier action,
    // its chip and its timer then go on unchanged.
    if (!isSent) return showToast(t(`live2d.${kind}.unplayable`))
    activeAction.value = option
    actionPanel.value = undefined
    chipText.value = t(`live2d.${kind}.playing`, { label })
    // Starting again replaces the running countdown, so an earlier action cannot clear the chip of
    // a later one.
    chipTimer.start(chipDuration, () => {
      chipText.value = ''
      if (kind === 'motions') activeAction.value = undefined // an expression stays on the face
    })
  }

  return proxyRefs({
    visible,
    showActionBar,
    actionPanel,
    activeAction,
    chipText,
    model: computed(() => {
      const manifest = readObject(config.value.live2dManifest)
      return {
        modelUrl: live2dUrlOf(config.value),
        manifest,
        transform: normalizeTransform(manifest.transform),
      }
    }),
    options: computed(() => actionOptionsOf(config.value)),
    play,
    togglePanel: (kind: ActionKind) =>
      void (actionPanel.value = actionPanel.value === kind ? undefined : kind),
    closePanel: () => void (actionPanel.value = undefined),
    onError(error: unknown) {
      console.warn('[call][live2d] load failed', describeError(error))
      loadFailed.value = true
    },
  })
}
