import { MathUtils, PerspectiveCamera, Vector3 } from 'three'
import type { Position } from '../contract'

const { clamp, damp, degToRad } = MathUtils

const home = { yaw: -0.85, pitch: 1.08, zoom: 1, x: 0.25, y: 0.3, z: 0.3 }
const axes = Object.keys(home) as (keyof typeof home)[]
const fieldOfView = 42
/** Half of the width and height that the whole view shows, in scene units. */
const [halfWidth, halfHeight] = [5.1, 7.8]
const roll = 0.24
const driftPerSecond = 0.045
const radiansPerPixel = 0.007

/** A camera that circles a point. It follows every change with a delay, unless `still` asks for no motion. */
export function createOrbit(still: boolean) {
  const camera = new PerspectiveCamera(fieldOfView, 1, 0.5, 120)
  const slope = Math.tan(degToRad(fieldOfView / 2))
  const goal = { ...home }
  const view = { ...home, yaw: home.yaw + 1.3, pitch: 0.3, zoom: 0.8 }
  const target = new Vector3()
  let drifts = true
  /** How fast the view catches up with its goal. */
  let speed = 0.9

  function aim(change: Partial<typeof home>, newSpeed = 4) {
    Object.assign(goal, change)
    speed = newSpeed
  }

  return {
    camera,
    slope,
    /** Returns the camera's distance from its target. */
    update(seconds: number) {
      if (drifts && !still) goal.yaw -= driftPerSecond * seconds
      for (const axis of axes) view[axis] = still ? goal[axis] : damp(view[axis], goal[axis], speed, seconds)
      const distance = Math.max(halfWidth / camera.aspect, halfHeight) / slope / view.zoom
      target.set(view.x, view.y, view.z)
      camera.position.setFromSphericalCoords(distance, Math.PI / 2 - view.pitch, view.yaw).add(target)
      camera.lookAt(target)
      camera.rotateZ(-roll)
      camera.updateMatrixWorld()
      return distance
    },
    /** The drift rests while a finger is down, so that a star stays under it. */
    hold: (held: boolean) => (drifts = !held),
    turnBy: (deltaX: number, deltaY: number) =>
      aim(
        {
          yaw: goal.yaw - deltaX * radiansPerPixel,
          pitch: clamp(goal.pitch + deltaY * radiansPerPixel, -0.5, 1.45),
        },
        14,
      ),
    coast: (deltaX: number) => still || aim({ yaw: goal.yaw - deltaX * radiansPerPixel }, 3.5),
    zoomBy: (factor: number) => aim({ zoom: clamp(goal.zoom * factor, 0.7, 3.2) }, 14),
    approach: (position: Position) => aim({ ...position, zoom: Math.max(goal.zoom, 1.8) }),
    showAll: () => aim({ ...home, yaw: goal.yaw, pitch: goal.pitch }),
    /** Takes the shorter way round. */
    reset: () =>
      aim({ ...home, yaw: home.yaw + 2 * Math.PI * Math.round((view.yaw - home.yaw) / (2 * Math.PI)) }),
  }
}

export type Orbit = ReturnType<typeof createOrbit>
