import { onBeforeUnmount, onMounted } from 'vue'

/**
 * What comes in at the end of the list would push the rows above it up at one stroke: they glide there instead.
 * Rows that come in above move nothing, so nothing glides.
 */
export function useGlide(rowsOf: () => HTMLElement, isWatched: () => boolean) {
  let last: HTMLElement | null = null
  let fromEnd = 0

  const observer = new ResizeObserver(() => {
    const rows = rowsOf()
    const pushed = last?.isConnected ? rows.offsetHeight - last.offsetTop - fromEnd : 0
    last = rows.lastElementChild as HTMLElement | null
    fromEnd = rows.offsetHeight - (last?.offsetTop ?? 0)
    if (pushed <= 0 || !isWatched() || matchMedia('(prefers-reduced-motion: reduce)').matches) return
    // Several at once add up to one movement.
    rows.animate([{ transform: `translateY(${pushed}px)` }, { transform: 'none' }], {
      duration: 240,
      easing: 'cubic-bezier(0.22, 0.7, 0.3, 1)',
      composite: 'add',
    })
  })
  onMounted(() => observer.observe(rowsOf()))
  onBeforeUnmount(() => observer.disconnect())
}
