const doubleTapMs = 400
const radius = 32

let lastTap: { x: number; y: number; time: number } | undefined

export function trackTaps() {
  const remember = ({ clientX: x, clientY: y, detail }: MouseEvent) => {
    if (detail) lastTap = { x, y, time: performance.now() } // 0 for the keyboard
  }
  document.addEventListener('click', remember, true)
}

/**
 * Call when a page or a modal layer comes or goes. If a tap has just caused that, its spot is covered for a moment,
 * so that the second tap of a double tap does not hit what has appeared there.
 */
export function absorbDoubleTap() {
  const tap = lastTap
  lastTap = undefined
  const duration = tap ? doubleTapMs - (performance.now() - tap.time) : 0
  if (!tap || duration <= 0) return
  const cover = document.body.appendChild(document.createElement('div'))
  cover.style.cssText = `position: fixed; z-index: var(--z-toast); left: ${tap.x - radius}px; top: ${tap.y - radius}px; padding: ${radius}px`
  cover.onmousedown = event => event.preventDefault() // keeps the focus where it is
  cover.animate(null, duration).onfinish = () => cover.remove()
}
