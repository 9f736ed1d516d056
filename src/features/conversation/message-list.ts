import { useMousePressed } from '@vueuse/core'
import { computed, nextTick, proxyRefs, ref, shallowReactive, shallowRef } from 'vue'
import { useTimer } from '@/utils/async/timer'

/** With scroll anchoring the browser keeps the scroll position itself. */
const hasScrollAnchoring = () => CSS.supports('overflow-anchor', 'auto')

/** Whoever has scrolled up further than this, in px, reads older messages. */
const nearEnd = 240

/** Rows rendered at first, and added by each step of scrolling up. */
const rowsPerStep = 60

export type MessageListOf<Message extends { id: string }> = ReturnType<typeof createMessageList<Message>>

/**
 * The messages and the scroll position. The list is laid out from its end, so prepending moves nothing and the newest
 * row stays in view.
 */
export function createMessageList<Message extends { id: string }>() {
  const all = shallowRef<readonly Message[]>([])
  /** Hidden optimistically during a request, so that a failure can restore them in place. */
  const hidden = shallowRef<readonly Message[]>([])
  const messages = computed(() =>
    hidden.value.length ? all.value.filter(message => !hidden.value.includes(message)) : all.value,
  )
  const renderedCount = ref(rowsPerStep)
  const rows = computed(() => messages.value.slice(-renderedCount.value))
  const showScrollToBottom = ref(false)
  /** Set by the list component. */
  const scroller = shallowRef<HTMLElement | null>(null)
  const settling = useTimer()
  /** While a finger is on the list, only the finger moves it. */
  const { pressed: isHeld } = useMousePressed({ target: scroller, onPressed: settling.cancel })
  /** Distance from the bottom in px. */
  let distance = 0
  let sequence = 0

  function pushMessage(fields: Omit<Message, 'id'>): Message {
    const record = shallowReactive({ id: `m${++sequence}`, ...fields } as Message)
    all.value = [...all.value, record]
    return record
  }

  function update(records: readonly Message[]) {
    all.value = records.map(record => shallowReactive(record))
  }

  const prepend = (block: readonly Message[]) => update([...block, ...all.value])

  function removeMessage(...records: Message[]) {
    all.value = all.value.filter(message => !records.includes(message))
    restore(records)
  }

  /** Moves rows below another one, by default to the end. */
  function place(records: Message[], above?: Message) {
    const others = all.value.filter(message => !records.includes(message))
    const at = above ? others.indexOf(above) + 1 : others.length
    update([...others.slice(0, at), ...records, ...others.slice(at)])
  }

  function hide(records: readonly Message[]) {
    hidden.value = [...hidden.value, ...records]
  }

  function restore(records: readonly Message[]) {
    hidden.value = hidden.value.filter(message => !records.includes(message))
  }

  function clear() {
    all.value = hidden.value = []
  }

  const isLast = (record: Message) => messages.value.at(-1) === record

  /** Returns false when all rows are already rendered. */
  function renderOlder(): boolean {
    if (renderedCount.value >= messages.value.length) return false
    renderedCount.value += rowsPerStep
    return true
  }

  function onScroll() {
    distance = -scroller.value!.scrollTop // 0 at the end, negative above
    showScrollToBottom.value = distance > nearEnd
    if (!distance) renderedCount.value = rowsPerStep
  }

  function scrollToBottom({ animated = false } = {}) {
    showScrollToBottom.value = false
    scroller.value?.scrollTo({ top: 0, behavior: animated ? 'smooth' : 'instant' })
    finishScrolling(distance)
  }

  /** The content may grow while the list is still moving, which would then stop above its end. */
  function finishScrolling(before: number) {
    settling.start(180, () => {
      if (distance < before) finishScrolling(distance)
      else if (distance <= nearEnd) scroller.value?.scrollTo({ top: 0, behavior: 'instant' })
    })
  }

  /** Call when content grew at the end. Auto-scrolls only when already at the bottom. */
  async function follow() {
    if (!distance) return
    if (distance <= 40 && !isHeld.value) return scrollToBottom()
    const element = scroller.value
    if (!element || hasScrollAnchoring()) return
    const before = element.scrollHeight // before the DOM update
    await nextTick()
    element.scrollTop -= element.scrollHeight - before
  }

  return proxyRefs({
    /** Including hidden messages. */
    all,
    messages,
    rows,
    showScrollToBottom,
    scroller,
    pushMessage,
    update,
    prepend,
    removeMessage,
    place,
    hide,
    restore,
    clear,
    isLast,
    renderOlder,
    onScroll,
    scrollToBottom,
    follow,
  })
}
