import type { Ref } from 'vue'
import { useDrag, type Drag } from '@/shell/drag'

/** Sends touch events for the mouse, since the Vant components inside `root` listen to no others. */
export function useTouchEmulation(root: Readonly<Ref<HTMLElement | null>>) {
  let target: EventTarget | null

  function send(type: string, { x, y }: Drag) {
    const changedTouches = [{ clientX: x, clientY: y }]
    const touches = type === 'touchend' ? [] : changedTouches
    const event = new Event(type, { bubbles: true })
    target?.dispatchEvent(Object.assign(event, { touches, changedTouches }))
  }

  useDrag(root, {
    threshold: 0,
    canPress(press) {
      target = press.target
      return press.pointerType === 'mouse'
    },
    onStart: drag => send('touchstart', drag),
    onMove(drag) {
      // The mouse may move a little during a click, which Vant's picker would then ignore.
      if (Math.hypot(drag.deltaX, drag.deltaY) > 8) send('touchmove', drag)
    },
    onEnd: drag => send('touchend', drag),
  })
}
