import { onScopeDispose, proxyRefs, ref, shallowRef } from 'vue'
import { useTimer } from '@/utils/async/timer'
import type { Composer } from '../input/composer'
import { copyMessageText } from '@/features/conversation/copy-message'

interface Box {
  left: number
  top: number
  width: number
}

/** px */
const toolbar = { width: 216, height: 72, margin: 12 }

/** Centres the toolbar above the selection, inside the app's column. */
export function placeToolbar(selection: Box, app: Box): { left: number; top: number } {
  const centred = selection.left + selection.width / 2 - toolbar.width / 2
  const last = app.left + app.width - toolbar.width - toolbar.margin
  return {
    left: Math.max(app.left + toolbar.margin, Math.min(centred, last)),
    top: Math.max(toolbar.margin, selection.top - toolbar.height),
  }
}

export type TextSelection = ReturnType<typeof createTextSelection>

/** Native text selection within one message. */
export function createTextSelection(composer: Composer) {
  const showSelectText = ref(false)
  const selectTextContent = ref('')
  const selectedTextContent = ref('')
  /** Set by the sheet. */
  const textElement = shallowRef<HTMLElement | null>(null)
  /** Relative to the sheet's panel, so that it stays right while the sheet slides in. */
  const toolbarPlace = shallowRef<{ left: number; top: number }>()
  const reading = useTimer()

  function openSelectText(text: string) {
    selectTextContent.value = text
    selectedTextContent.value = ''
    showSelectText.value = true
  }

  function closeSelectText() {
    showSelectText.value = false
    hideToolbar()
    getSelection()?.removeAllRanges()
  }

  /** Debounced, because dragging a handle fires many events. */
  const onChange = () => reading.start(30, readSelection)
  document.addEventListener('selectionchange', onChange)
  onScopeDispose(() => document.removeEventListener('selectionchange', onChange))

  function onScroll() {
    hideToolbar()
    reading.start(160, readSelection)
  }

  function readSelection() {
    const selection = getSelection()
    const text = selection?.toString().trim()
    if (!showSelectText.value || !textElement.value || !text) return hideToolbar()
    selectedTextContent.value = text
    const panel = textElement.value.offsetParent!.getBoundingClientRect()
    const { left, top } = placeToolbar(selection!.getRangeAt(0).getBoundingClientRect(), panel)
    toolbarPlace.value = { left: left - panel.left, top: top - panel.top }
  }

  function hideToolbar() {
    toolbarPlace.value = undefined
  }

  async function copy(text: string) {
    if (await copyMessageText(text)) closeSelectText()
  }

  return proxyRefs({
    showSelectText,
    selectTextContent,
    textElement,
    toolbarPlace,
    openSelectText,
    closeSelectText,
    onScroll,
    copySelectedText: () => copy(selectedTextContent.value),
    copySelectTextAll: () => copy(selectTextContent.value.trim()),
    quoteSelectedText() {
      closeSelectText()
      composer.quote(selectedTextContent.value)
    },
  })
}
