import {
  BufferGeometry,
  CustomBlending,
  Float32BufferAttribute,
  Mesh,
  OneFactor,
  OneMinusSrcColorFactor,
  ShaderMaterial,
  ZeroFactor,
} from 'three'
import type { Position } from '../contract'

/** A square of light that always faces the camera. */
export interface Sprite {
  position: Position
  /** sRGB, each from 0 to 1. */
  color: number[]
  /** Half of its side, in scene units. */
  size: number
  brightness: number
  /** It is lit once `reveal` has reached this; -1 for always. */
  ratio: number
}

/** Shared by all layers. */
export const createUniforms = () => ({
  /** Seconds. */
  time: { value: 0 },
  reveal: { value: 0 },
  /** The height of one CSS pixel at distance 1 from the camera. */
  pixel: { value: 0 },
  /** From the camera to what it looks at. */
  focusDistance: { value: 1 },
})

export type Uniforms = ReturnType<typeof createUniforms>

const vertexShader = /* glsl */ `
  uniform float time, reveal, pixel, focusDistance;
  attribute vec2 corner;
  attribute vec3 tint;
  attribute vec4 look; // size, brightness, ratio, seed
  varying vec2 at;
  varying vec3 color;
  varying float power, seed;

  void main() {
    vec4 center = modelViewMatrix * vec4(position, 1.0);
    float depth = -center.z;
    float ahead = look.z - reveal;
    float lit = 1.0 - smoothstep(0.0005, 0.012, ahead);
    // The stretch that has just been reached is brighter, except at the newest end.
    float crest = lit * exp(min(ahead, 0.0) * 26.0) * (1.0 - smoothstep(0.96, 1.0, reveal));
    float twinkle = 1.0 + TWINKLE * sin(time * (0.5 + 1.3 * look.w) + 40.0 * look.w);
    float nearness = look.z < 0.0 ? 1.0 : clamp(1.0 + 0.07 * (focusDistance - depth), 0.5, 1.2);
    // A sprite smaller than a pixel would flicker, so it becomes larger and dimmer.
    float size = max(look.x * (1.0 + 0.25 * crest), 1.5 * pixel * depth);
    at = corner;
    color = tint;
    seed = look.w;
    power = look.y * mix(0.13, 1.0 + 0.7 * crest, lit) * twinkle * nearness * min(1.0, look.x / size + crest)
      * smoothstep(1.5, 5.0, depth);
    gl_Position = projectionMatrix * (center + vec4(corner * size, 0.0, 0.0));
  }
`

/** Each gives the light at `at`, which runs from -1 to 1; `r` is its distance from the middle. */
const looks = {
  cloud: {
    twinkle: 0.12,
    light: /* glsl */ `
      vec2 p = at * 2.2 + seed * 90.0;
      float wisps = 0.6 * noise(p) + 0.4 * noise(p * 2.3 + time * 0.03);
      // The grain hides the steps between the few dark levels that a screen has.
      light = color * exp(-4.6 * r * r) * (0.15 + 2.6 * wisps * wisps) + (random(gl_FragCoord.xy + seed) - 0.5) / (255.0 * power + 0.1);`,
  },
  dust: { twinkle: 0.3, light: 'light = color * exp(-2.5 * r * r);' },
  star: {
    twinkle: 0.22,
    light: /* glsl */ `
      vec2 a = abs(at);
      float rays = exp(-a.x * 55.0 - a.y * 3.6) + exp(-a.y * 55.0 - a.x * 4.6);
      light = color * (0.75 * exp(-6.5 * r) + 0.9 * exp(-60.0 * r * r) + 0.9 * rays * smoothstep(0.6, 1.1, power))
        + exp(-300.0 * r * r);`,
  },
  milestone: {
    twinkle: 0.12,
    light: /* glsl */ `
      vec2 a = abs(at);
      float gem = 1.0 - smoothstep(0.5, 0.62, pow(a.x, 0.62) + pow(a.y, 0.62));
      light = color * (0.7 * exp(-4.0 * r) + 0.75 * ring(r, 0.52)) + mix(color, vec3(1.0), 0.5) * gem;`,
  },
  marker: {
    twinkle: 0,
    light: /* glsl */ `
      float wave = fract(time * 0.35 + 0.4);
      light = color * (0.9 * ring(r, 0.34) + 0.5 * (1.0 - wave) * ring(r, 0.34 + 0.55 * wave) + 0.6 * exp(-7.0 * r))
        + exp(-300.0 * r * r);`,
  },
}

const fragmentShader = (light: string) => /* glsl */ `
  uniform float time;
  varying vec2 at;
  varying vec3 color;
  varying float power, seed;

  float random(vec2 p) {
    vec3 q = fract(p.xyx * 0.1031);
    q += dot(q, q.yzx + 33.33);
    return fract((q.x + q.y) * q.z);
  }

  float noise(vec2 p) {
    vec2 cell = floor(p), f = smoothstep(0.0, 1.0, fract(p)), next = vec2(1.0, 0.0);
    return mix(mix(random(cell), random(cell + next), f.x), mix(random(cell + next.yx), random(cell + 1.0), f.x), f.y);
  }

  float ring(float r, float radius) {
    return 1.0 - smoothstep(0.0, 0.008 + fwidth(r), abs(r - radius));
  }

  void main() {
    float r = length(at);
    vec3 light;
    ${light}
    gl_FragColor = vec4(light * power * (1.0 - smoothstep(0.65, 1.0, r)), 1.0);
  }
`

const corners = [
  [-1, -1],
  [1, -1],
  [1, 1],
  [-1, 1],
]
const goldenRatio = 0.618034

/** Any number of sprites in one draw call. Their light adds up as on a screen, so their order does not matter. */
export function createLayer(look: keyof typeof looks, sprites: Sprite[], uniforms: Uniforms) {
  const geometry = new BufferGeometry()
  function addAttribute(
    name: string,
    size: number,
    valuesOf: (sprite: Sprite, index: number, corner: number[]) => number[],
  ) {
    const attribute = new Float32BufferAttribute(sprites.length * 4 * size, size)
    sprites.forEach((sprite, index) =>
      corners.forEach((corner, at) =>
        attribute.set(valuesOf(sprite, index, corner), (4 * index + at) * size),
      ),
    )
    geometry.setAttribute(name, attribute)
  }
  addAttribute('position', 3, ({ position: { x, y, z } }) => [x, y, z])
  addAttribute('corner', 2, (_sprite, _index, corner) => corner)
  addAttribute('tint', 3, ({ color }) => color)
  addAttribute('look', 4, ({ size, brightness, ratio }, index) => [
    size,
    brightness,
    ratio,
    (index * goldenRatio) % 1,
  ])
  geometry.setIndex(sprites.flatMap((_, index) => [0, 1, 2, 0, 2, 3].map(corner => 4 * index + corner)))

  const material = new ShaderMaterial({
    uniforms,
    vertexShader,
    fragmentShader: fragmentShader(looks[look].light),
    defines: { TWINKLE: looks[look].twinkle.toFixed(2) },
    transparent: true,
    depthTest: false,
    blending: CustomBlending,
    blendSrc: OneFactor,
    blendDst: OneMinusSrcColorFactor,
    blendSrcAlpha: ZeroFactor,
    blendDstAlpha: OneFactor,
  })
  return Object.assign(new Mesh(geometry, material), { frustumCulled: false })
}
