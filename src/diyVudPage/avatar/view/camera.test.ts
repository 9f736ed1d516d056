// @vitest-environment happy-dom
import { BoxGeometry, Group, Mesh, PerspectiveCamera, Vector3 } from 'three'
import { expect, onTestFinished, test } from 'vitest'
import { createFocus } from './camera'
import { watchGestures } from './gestures'

/**
 * The body reaches from 0 to 100 and the head from 100 to 120, a little off centre. The hair is 84
 * wide, so that width and not depth sets the distance. The NaN box must be left out of every
 * frame.
 */
const boxes = {
  素体: new BoxGeometry(10, 100, 10).translate(0, 50, 0),
  '头部-开眼': new BoxGeometry(20, 20, 20).translate(2, 110, 4),
  '头部-发型': new BoxGeometry(84, 20, 20).translate(2, 110, 4),
  broken: new BoxGeometry(NaN, 20, 20),
}

// With a field of view of 90°, the view is twice as high as it is far.
test.each([
  { slots: ['素体', '头部-开眼'], viewport: '身体', position: [0, 66, 120 / 2 / 0.72] },
  { slots: ['素体', '头部-开眼'], viewport: '脸部', position: [2, 112, 20 * 1.55] },
  { slots: ['头部-开眼', '头部-发型'], viewport: '脸部', position: [2, 112, 84 / 2 / 0.42] },
  { slots: ['broken', '素体', '头部-开眼'], viewport: '身体', position: [0, 66, 120 / 2 / 0.72] },
  { slots: ['素体'], viewport: '脸部', position: [0, 92, 20 / 2 / 0.5] },
  { slots: [], viewport: '脸部', position: [0, 0, 0] },
] as const)('$viewport of $slots', ({ slots, viewport, position }) => {
  const camera = new PerspectiveCamera(90, 1)
  const parts = new Map(slots.map(slot => [slot, new Mesh(boxes[slot])]))
  const model = new Group()
  for (const part of parts.values()) model.add(part)
  // Replaces the animation by a single step 400 ms ahead, the full length of the move, so the
  // camera is at its goal at once and the step reports that it is done.
  const focus = createFocus(camera, { model, parts }, step => {
    expect(step(performance.now() + 400)).toBe(false)
    return () => {}
  })
  focus.focusOn(viewport)
  // For the body, 66 is 0.66 of its 100, while the distance comes from the whole 120. A face
  // without head parts uses the top fifth, 80 to 100, and looks at 80 + 0.6 * 20 = 92. Without
  // parts nothing moves.
  expect(camera.position.distanceTo(new Vector3(...position))).toBeCloseTo(0)
  expect(focus.pivot.y).toBeCloseTo(position[1])
})

/** A step is the event, the finger and its x. */
test.each([
  { name: 'a drag turns', steps: 'down a 0, move a 100, up a 100, move a 200', turn: 1.5, scale: 1 },
  { name: 'a pinch scales', steps: 'down a 0, down b 50, move b 100', turn: 0, scale: 2 },
  { name: 'up to a limit', steps: 'down a 0, down b 50, move b 900', turn: 0, scale: 2.5 },
  { name: 'down to a limit', steps: 'down a 0, down b 50, move b 0', turn: 0, scale: 0.4 },
  {
    name: 'also from one point',
    steps: 'down a 0, down b 0, move b 0, move b 10, move b 20',
    turn: 0,
    scale: 2,
  },
  {
    name: 'the finger left does not turn',
    steps: 'down a 0, down b 50, cancel b 50, move a 30',
    turn: 0,
    scale: 1,
  },
])('gestures: $name', ({ steps, turn, scale }) => {
  const model = new Group()
  // Every case shares document.body, so the function returned here is run when the case ends.
  onTestFinished(watchGestures(document.body, model, new Vector3(0, 10, 0), () => {}))
  // The letter's character code serves as pointer id, which keeps fingers a and b apart.
  for (const [type, finger, x] of steps.split(', ').map(step => step.split(' ')))
    document.body.dispatchEvent(
      new PointerEvent(`pointer${type}`, { pointerId: finger.charCodeAt(0), clientX: +x, bubbles: true }),
    )
  // The pivot at height 10 must stay in place while the model scales: at scale 2 the model sinks
  // to -10, and at 0.4 it rises to 6.
  expect([model.rotation.y, model.scale.x, model.position.y]).toEqual([turn, scale, 10 - 10 * scale])
})
