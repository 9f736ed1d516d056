/*
 * Drives the zoom with finger positions and no DOM, checking pinches, the change from two fingers
 * to one, and swipes.
 */
import { expect, test, vi } from 'vitest'
import { createZoom } from './zoom'

/** A square picture on a square stage. */
function setUp(width = 300) {
  const onSwipe = vi.fn()
  return { onSwipe, zoom: createZoom({ stage: () => ({ width, height: width }), ratio: () => 1, onSwipe }) }
}
const at = (...xs: number[]) => xs.map(x => ({ x, y: 0 }))

test.each([
  ['keeps the point between the fingers', at(10, 90), { x: -50, scale: 2 }],
  ['follows the fingers', at(30, 110), { x: -30, scale: 2 }],
  ['stops at four times', at(-150, 250), { x: -150, scale: 4 }],
  ['stops at normal size, centred', at(80, 90), { x: 0, scale: 1 }],
])('a pinch %s', (_, fingers, expected) => {
  // The fingers start 40 px apart around 50. Spread to 80 px around the same point they give scale
  // 2, and x = 50 - 50 * 2 = -50.
  const { zoom } = setUp()
  zoom.hold(at(30, 70))
  zoom.move(fingers)
  expect(zoom.transform).toMatchObject(expected)
})

test('the finger that remains of a pinch moves the picture without a jump, up to its edge, and does not swipe', () => {
  const { zoom, onSwipe } = setUp()
  zoom.hold(at(30, 70))
  zoom.move(at(10, 90))
  zoom.lift(at(90))
  // The lift began a new gesture at 90 with x at -50, so 10 px to the left gives -60.
  zoom.move(at(80))
  expect(zoom.transform.x).toBe(-60)
  zoom.move(at(-140))
  zoom.lift([])
  // At scale 2 the picture overhangs the 300 px stage by 150 px on either side.
  expect(zoom.transform.x).toBe(-150)
  expect(onSwipe).not.toHaveBeenCalled()
})

// The distance needed is 12% of the width, held between 42 and 72 px: 42 at 300, 60 at 500, 72 at
// 800. The last case is more vertical than horizontal.
test.each([
  [300, -50, 0, [[1]]],
  [300, 50, 0, [[-1]]],
  [500, -50, 0, []],
  [800, -72, 0, [[1]]],
  [300, 60, -70, []],
])('on a stage of %i px, a swipe by %i and %i turns %j', (width, x, y, calls) => {
  const { zoom, onSwipe } = setUp(width)
  zoom.hold(at(0))
  zoom.move([{ x, y }])
  zoom.lift([])
  expect(zoom.transform).toEqual({ x: 0, y: 0, scale: 1 })
  expect(onSwipe.mock.calls).toEqual(calls)
})
