import { Group, MathUtils, Vector3 } from 'three'
import { disposeObject } from '@/utils/three/resources'
import { createStage, type Stage } from '@/utils/three/stage'
import type { GalaxyCallbacks, GalaxyCommand, GalaxyRenderer } from '../contract'
import { addGestures } from './gestures'
import { createOrbit, type Orbit } from './orbit'
import { createMarker, createScenery, nodesOf } from './scenery'
import { createUniforms } from './sprites'

/** The same as the page's `--sky`. */
const skyColor = '#0a0c1e'
const pickRadius = 28

type Nodes = ReturnType<typeof nodesOf>
type GalaxyNode = Nodes['stars' | 'satellites'][number]

function runGalaxy(stage: Stage, orbit: Orbit, still: boolean, callbacks: GalaxyCallbacks): GalaxyRenderer {
  const canvas = stage.renderer.domElement
  const uniforms = createUniforms()
  const marker = Object.assign(createMarker(uniforms), { visible: false })
  let scenery = new Group()
  let nodes: Nodes = { stars: [], satellites: [] }
  /**
   * The galaxy lights up slowly at first, and then follows the slider closely. The first goal lies beyond the newest
   * star, which the easing would otherwise take seconds to reach.
   */
  let reveal = { goal: 1.15, speed: 0.9 }
  let lastFrame = performance.now()
  let lastSeq = 0

  function step(now: number) {
    const seconds = Math.min(0.1, (now - lastFrame) / 1000)
    lastFrame = now
    if (!still) uniforms.time.value += seconds
    const goal = nodes.stars.length ? reveal.goal : -0.1 // without memories the spiral stays dark
    uniforms.reveal.value = still ? goal : MathUtils.damp(uniforms.reveal.value, goal, reveal.speed, seconds)
    uniforms.pixel.value = (2 * orbit.slope) / (canvas.height / stage.renderer.getPixelRatio())
    uniforms.focusDistance.value = orbit.update(seconds)
    return !still
  }
  const redraw = () => void stage.animate(step)

  function mark(node?: GalaxyNode) {
    marker.visible = !!node
    if (node) marker.position.copy(node.position)
  }

  function focus(node: GalaxyNode | undefined, open: boolean) {
    if (!node) return
    mark(node)
    orbit.approach(node.position)
    redraw()
    if (open) callbacks.receiveGalaxySelection({ type: node.type, sourceIndex: node.sourceIndex })
  }

  /** The lit node nearest to a point of the screen. */
  function pick(clientX: number, clientY: number) {
    const { x, y, width, height } = canvas.getBoundingClientRect()
    const hits = [...nodes.satellites, ...nodes.stars].flatMap(node => {
      const at = new Vector3().copy(node.position).project(orbit.camera)
      const gap = Math.hypot(x + ((1 + at.x) * width) / 2 - clientX, y + ((1 - at.y) * height) / 2 - clientY)
      const isHit = gap < pickRadius && Math.abs(at.z) < 1 && node.ratio <= reveal.goal
      return isHit ? { node, gap: node.type === 'milestone' ? gap / 2 : gap } : [] // a milestone is drawn larger
    })
    return hits.sort((a, b) => a.gap - b.gap).at(0)?.node
  }

  function capture(requestId: string) {
    try {
      step(performance.now())
      callbacks.receiveGalaxyCapture({ requestId, dataURL: stage.capture() })
    } catch (error) {
      callbacks.receiveGalaxyCapture({ requestId, error: String(error) })
    }
  }

  function run(command: GalaxyCommand) {
    switch (command.type) {
      case 'focus':
        return focus(
          [...nodes.satellites, ...nodes.stars].find(({ key }) => key === command.payload.key),
          command.payload.open,
        )
      case 'scrub': {
        const star = nodes.stars.at(Math.round(command.payload.ratio * (nodes.stars.length - 1)))
        reveal = { goal: Math.max(command.payload.ratio, star?.ratio ?? 0), speed: 12 }
        mark(star)
        return orbit.showAll()
      }
      case 'reset':
        reveal = { goal: 1, speed: 4 }
        mark()
        return orbit.reset()
      case 'capture':
        return capture(command.payload.requestId)
      case 'pause':
      case 'resume':
        return stage.setVisible(command.type === 'resume')
      case 'resize':
        return // the stage follows its element; the next frame fits the camera to it
      case 'dispose':
        return stage.dispose()
    }
  }

  stage.renderer.setClearColor(skyColor)
  stage.scene.add(marker)
  addGestures(canvas, orbit, {
    onChange: redraw,
    onTap: (x, y) => focus(pick(x, y), true),
    onSwipe: callbacks.receiveGalaxySwipe,
  })

  return {
    onSceneData(data) {
      disposeObject(scenery.removeFromParent())
      nodes = nodesOf(data)
      scenery = createScenery(nodes, uniforms)
      stage.scene.add(scenery)
      mark()
      redraw()
    },
    onCommand(command) {
      if (command.seq <= lastSeq) return
      lastSeq = command.seq
      run(command)
      redraw()
    },
  }
}

/** Draws the galaxy into `element`. Where reduced motion is asked for, it stands still and draws only on a change. */
export function galaxyRender(element: HTMLElement, callbacks: GalaxyCallbacks): GalaxyRenderer | undefined {
  const still = matchMedia('(prefers-reduced-motion: reduce)').matches
  const orbit = createOrbit(still)
  let stage: Stage
  try {
    stage = createStage(element, orbit.camera)
  } catch (error) {
    return void callbacks.receiveGalaxyUnavailable({ reason: String(error) })
  }
  callbacks.receiveGalaxyReady()
  return runGalaxy(stage, orbit, still, callbacks)
}
