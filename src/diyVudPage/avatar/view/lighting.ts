import {
  AmbientLight,
  DirectionalLight,
  Group,
  HemisphereLight,
  PMREMGenerator,
  type WebGLRenderer,
} from 'three'
import { RoomEnvironment } from 'three/addons/environments/RoomEnvironment.js'
import { describeError } from '@/platform/log'

const directionalLights = [
  { name: 'key', color: '#FFF5EB', intensity: 3, position: [-3, 4, 6] },
  { name: 'fill', color: '#F5F7FF', intensity: 1.9, position: [4, 1, 5] },
  { name: 'bounce', color: '#FFF4E9', intensity: 0.45, position: [0, -3, 4] },
  { name: 'rim', color: '#FFFFFF', intensity: 1.6, position: [2, 3, -4] },
]

/** To be added to the camera, so that the doll is lit alike from wherever it is seen. */
export function createStudioLights(): Group {
  const rig = new Group()
  rig.name = 'avatar-studio-lighting'
  rig.add(new AmbientLight('#FFFFFF', 0.35), new HemisphereLight('#FFFAF5', '#C4B9AE', 1.5))
  for (const { name, color, intensity, position } of directionalLights) {
    const light = new DirectionalLight(color, intensity)
    light.name = name
    light.position.fromArray(position)
    rig.add(light, light.target)
  }
  return rig
}

/** The reflections of a neutral room; undefined on a device that cannot make them. */
export function createEnvironment(renderer: WebGLRenderer) {
  const room = new RoomEnvironment()
  const generator = new PMREMGenerator(renderer)
  try {
    return generator.fromScene(room, 0.04)
  } catch (error) {
    console.warn('Environment reflection unavailable:', describeError(error))
  } finally {
    room.dispose()
    generator.dispose()
  }
}
