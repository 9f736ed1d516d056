import { computed, nextTick, proxyRefs, ref, shallowReactive, shallowRef } from 'vue'
import type { ChatMessageRecord } from './message'

/** Most browsers hold the reader's place by themselves. */
const keepsPlace = () => CSS.supports('overflow-anchor', 'auto')

/** Rows that are drawn at first, and more at each step up. */
const pageOfRows = 60

export type MessageList = ReturnType<typeof createMessageList>

/**
 * The conversation and where the reader stands in it. The list hangs from its end: what comes in above moves
 * nothing, and at the end the newest row stays in view by itself.
 */
export function createMessageList() {
  const all = shallowRef<readonly ChatMessageRecord[]>([])
  /** Gone from the screen while the service is asked: a refusal brings them back to their very place. */
  const hidden = shallowRef<readonly ChatMessageRecord[]>([])
  const messages = computed(() =>
    hidden.value.length ? all.value.filter(message => !hidden.value.includes(message)) : all.value,
  )
  const drawn = ref(pageOfRows)
  const rows = computed(() => messages.value.slice(-drawn.value))
  /** The reader has left the end. */
  const showScrollToBottom = ref(false)
  /** The element that scrolls; the screen hands it over. */
  const scroller = shallowRef<HTMLElement | null>(null)
  /** px between the reader and the end. */
  let distance = 0
  let sequence = 0

  function pushMessage(fields: Omit<ChatMessageRecord, 'id'>): ChatMessageRecord {
    const record = shallowReactive({ id: `m${++sequence}`, ...fields })
    all.value = [...all.value, record]
    return record
  }

  function prepend(block: ChatMessageRecord[]) {
    all.value = [...block.map(row => shallowReactive(row)), ...all.value]
  }

  function removeMessage(...records: ChatMessageRecord[]) {
    all.value = all.value.filter(message => !records.includes(message))
    restore(records)
  }

  function hide(records: readonly ChatMessageRecord[]) {
    hidden.value = [...hidden.value, ...records]
  }

  function restore(records: readonly ChatMessageRecord[]) {
    hidden.value = hidden.value.filter(message => !records.includes(message))
  }

  function clear() {
    all.value = hidden.value = []
  }

  const isLast = (record: ChatMessageRecord) => messages.value.at(-1) === record

  /** Draws older rows; false when all of them are drawn. */
  function drawOlder(): boolean {
    if (drawn.value >= messages.value.length) return false
    drawn.value += pageOfRows
    return true
  }

  function onScroll() {
    distance = -scroller.value!.scrollTop // 0 at the end, negative above
    showScrollToBottom.value = distance > 240
    if (!distance) drawn.value = pageOfRows
  }

  function scrollToBottom({ animated = false } = {}) {
    showScrollToBottom.value = false
    scroller.value?.scrollTo({ top: 0, behavior: animated ? 'smooth' : 'instant' })
  }

  /** Something grew at the end: who reads there goes along, who reads further up keeps the place. */
  async function follow() {
    if (distance <= 40) return distance && scrollToBottom()
    const element = scroller.value
    if (!element || keepsPlace()) return
    const before = element.scrollHeight // not drawn yet
    await nextTick()
    element.scrollTop -= element.scrollHeight - before
  }

  return proxyRefs({
    /** With the ones that are hidden. */
    all,
    messages,
    rows,
    showScrollToBottom,
    scroller,
    pushMessage,
    prepend,
    removeMessage,
    hide,
    restore,
    clear,
    isLast,
    drawOlder,
    onScroll,
    scrollToBottom,
    follow,
  })
}
