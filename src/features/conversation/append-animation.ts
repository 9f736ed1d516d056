import { onBeforeUnmount, onMounted } from 'vue'

/** Animates the upward shift of the list when content is added at its end. Prepended rows do not animate. */
export function useAppendAnimation(rowsOf: () => HTMLElement, isAtBottom: () => boolean) {
  let last: HTMLElement | null = null
  let fromEnd = 0

  const observer = new ResizeObserver(() => {
    const rows = rowsOf()
    const pushed = last?.isConnected ? rows.offsetHeight - last.offsetTop - fromEnd : 0
    last = rows.lastElementChild as HTMLElement | null
    fromEnd = rows.offsetHeight - (last?.offsetTop ?? 0)
    if (pushed <= 0 || !isAtBottom() || matchMedia('(prefers-reduced-motion: reduce)').matches) return
    // Overlapping animations are added together.
    rows.animate([{ transform: `translateY(${pushed}px)` }, { transform: 'none' }], {
      duration: 240,
      easing: 'cubic-bezier(0.22, 0.7, 0.3, 1)',
      composite: 'add',
    })
  })
  onMounted(() => observer.observe(rowsOf()))
  onBeforeUnmount(() => observer.disconnect())
}
