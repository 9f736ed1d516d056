import { computed, proxyRefs, ref, shallowRef } from 'vue'
import { api } from '@/api'
import { readStorage, writeStorage } from '@/platform/storage'
import { showToast } from '@/shell/toast'
import { userStore } from '@/store/user'
import { t } from '@/texts'
import { appTheme } from '@/utils/app/theme'
import { exclusive } from '@/utils/async/exclusive'
import {
  bubbleSizeStyle,
  parseBubbleStyle,
  resolveBubbleStyle,
  type BubbleStyleConfig,
  type BubbleTextColors,
  type Side,
} from './bubble-style'
import type { Trial } from '../turns/trial'

export type BubbleEditor = ReturnType<typeof createBubbleEditor>

/** The saved bubble style and its editor. */
export function createBubbleEditor(agentId: string, trial: Trial) {
  const key = `chatBubbleStyle:${userStore.storageId('current')}:${agentId}`
  /** Null while the theme's own colours apply. */
  const style = shallowRef<BubbleStyleConfig | null>(parseBubbleStyle(readStorage(key)))
  const preferredSize = ['small', 'medium', 'large'].indexOf(readStorage('chatPrefFontSize') ?? '')
  const size = computed<number>(() => style.value?.size ?? (preferredSize < 0 ? 1 : preferredSize))

  const lookOf = (style: BubbleStyleConfig | null, size: number): Record<string, string> => ({
    ...bubbleSizeStyle(size),
    ...(style && resolveBubbleStyle(style, appTheme.value)),
  })

  /** Applies a style, or none, and caches it on this device. */
  function applyBubbleStyleValue(value: unknown) {
    style.value = parseBubbleStyle(value)
    writeStorage(key, style.value ? JSON.stringify(style.value) : '')
  }

  // ---- the editor ----

  const isOpen = ref(false)
  const isSaving = ref(false)
  const draft = ref<BubbleStyleConfig>(parseBubbleStyle({})!)
  /** The side whose custom colour panel is open. */
  const customOpen = ref<Side>()
  /** The draft's text colours for the current theme. */
  const texts = computed<BubbleTextColors>(() => draft.value[appTheme.value])

  function openBubbleStyle() {
    draft.value = parseBubbleStyle({ size: size.value, ...style.value })!
    customOpen.value = undefined
    isOpen.value = true
  }

  function closeBubbleStyle() {
    isOpen.value = false
  }

  function setBubbleTextColor(side: Side, index: number) {
    texts.value[side === 'ai' ? 'aiText' : 'userText'] = index
    customOpen.value = undefined
  }

  function setBubbleCustomColor(side: Side, color: string) {
    Object.assign(
      texts.value,
      side === 'ai' ? { aiText: -1, customAi: color } : { userText: -1, customUser: color },
    )
  }

  /** Applies the style on this device even when the request fails. */
  const saveBubbleStyle = exclusive(isSaving, async () => {
    applyBubbleStyleValue(draft.value)
    if (trial.trial) return closeBubbleStyle()
    try {
      await api.agent.updateChatBubbleStyle(agentId, JSON.stringify(style.value))
      closeBubbleStyle()
      showToast(t('chat.bubbleApplied'), { icon: 'success' })
    } catch {
      showToast(t('chat.bubbleAppliedHere'))
    }
  })

  return proxyRefs({
    style,
    /** CSS variables for the bubbles. */
    look: computed<Record<string, string>>(() => lookOf(style.value, size.value)),
    applyBubbleStyleValue,
    isOpen,
    isSaving,
    draft,
    draftLook: computed<Record<string, string>>(() => lookOf(draft.value, draft.value.size)),
    texts,
    customOpen,
    openBubbleStyle,
    closeBubbleStyle,
    setBubbleTextColor,
    setBubbleCustomColor,
    saveBubbleStyle,
  })
}
