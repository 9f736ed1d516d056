import { Group, MathUtils } from 'three'
import { milestoneCategoryStyle, moodDotStyle } from '@/features/growth/styles'
import { parseColor } from '@/utils/format/color'
import type { GalaxyMilestone, GalaxySceneData, Position } from '../contract'
import { orbitPoint, ratioOf, spiralPoint } from '../layout'
import { createLayer, type Sprite, type Uniforms } from './sprites'

const { clamp, lerp, seededRandom: random } = MathUtils

const rgb = (color: string) =>
  parseColor(color)
    .slice(0, 3)
    .map(part => part / 255)
const mix = (from: number[], to: number[], share: number) =>
  from.map((part, index) => lerp(part, to[index], share))
/** Overlapping light tends to white, so the colours start deeper than they should look. */
const deepen = (color: number[], power: number) => color.map(part => (part / Math.max(...color)) ** power)

const origin = { x: 0, y: 0, z: 0 }
const [white, champagne] = ['#ffffff', '#ffdfae'].map(rgb)
/** The haze from the oldest turn to the newest. */
const hazeColors = ['#ffa860', '#f0609c', '#8a54f0', '#3f6cf5', '#38a8e8'].map(rgb)

function hazeAt(ratio: number) {
  const at = clamp(ratio, 0, 0.999) * (hazeColors.length - 1)
  return mix(hazeColors[Math.floor(at)], hazeColors[Math.ceil(at)], at % 1)
}

const gaussian = () => Math.sqrt(-2 * Math.log(1 - random())) * Math.cos(2 * Math.PI * random())
const scatter = ({ x, y, z }: Position, spread: number, flatness = 0.55): Position => ({
  x: x + gaussian() * spread,
  y: y + gaussian() * spread * flatness,
  z: z + gaussian() * spread,
})
const times = (count: number, create: (share: number) => Sprite) =>
  Array.from({ length: count }, (_, index) => create(index / count))

/** The arm runs on a little beyond the first and the last memory, and fades out there. */
function alongArm(share: number) {
  const along = lerp(-0.16, 1.05, share ** 0.72)
  return { along, ratio: clamp(along, 0, 1), fade: clamp((1.05 - along) / 0.07, 0, 1) }
}

function clouds(): Sprite[] {
  const arm = times(84, share => {
    const { along, ratio, fade } = alongArm(share)
    const position = scatter(spiralPoint(along), 0.1)
    return { position, color: hazeAt(along), size: lerp(0.9, 1.75, ratio), brightness: 0.17 * fade, ratio }
  })
  const glow = (position: Position, color: number[], size: number, brightness: number) => ({
    position,
    color,
    size,
    brightness,
    ratio: -1,
  })
  return [
    ...arm,
    glow({ x: 0, y: 0.6, z: 0 }, rgb('#4436c8'), 12, 0.3),
    glow({ x: 0, y: -2, z: 0 }, rgb('#c0489c'), 6, 0.25),
    glow({ x: 0, y: -3.5, z: 0 }, rgb('#ff8a4a'), 2.8, 0.42),
  ]
}

function armDust(moodAt: (ratio: number) => number[]): Sprite[] {
  const grain = (share: number, turn: number, spread: number, brightness: number): Sprite => {
    const { along, ratio, fade } = alongArm(share)
    return {
      position: scatter(spiralPoint(along, turn), spread * (0.4 + ratio) * (0.35 + 1.5 * random() ** 2)),
      color: mix(mix(hazeAt(along), white, 0.4), moodAt(ratio), 0.6 * random()),
      size: 0.012 + 0.03 * random() ** 7,
      brightness: brightness * fade * lerp(0.35, 1, random()),
      ratio,
    }
  }
  return [
    ...times(6500, share => grain(share, 0, 0.31, 1.1)),
    ...times(2500, share => grain(share, Math.PI, 0.45, 0.75)),
  ]
}

const distantStars = () =>
  times(2600, () => {
    const { x, y, z } = scatter(origin, 1, 1)
    const scale = lerp(22, 40, random()) / Math.hypot(x, y, z)
    return {
      position: { x: x * scale, y: y * scale, z: z * scale },
      color: mix(hazeAt(random()), white, 0.65),
      size: 0.06 + 0.1 * random() ** 6,
      brightness: lerp(0.35, 1, random()),
      ratio: -1,
    }
  })

/** The stretch of its orbit that a milestone has just passed. */
function orbitTrail({ position, orbit, orbitAngle }: GalaxyMilestone, head: Sprite): Sprite[] {
  const center = orbitPoint(position, -orbit, orbitAngle)
  return times(70, share => ({
    ...head,
    position: orbitPoint(center, orbit, orbitAngle - 0.4 - 4 * share),
    size: 0.022,
    brightness: 0.8 * (1 - share),
  }))
}

/** What can be picked, each with its place in time. */
export function nodesOf({ memories, milestones }: GalaxySceneData) {
  random(3)
  // Hundreds of stars on one line would merge, so they spread over the arm's width. Those with a milestone stay put.
  const spread = Math.min(0.19, memories.length / 900)
  const parents = new Set(milestones.map(({ parentKey }) => parentKey))
  const stars = memories.map((node, index) => ({
    ...node,
    position: scatter(node.position, parents.has(node.key) ? 0 : spread, 0.7),
    ratio: ratioOf(index, memories.length),
  }))
  const ratioOfParent = (key: string) => stars.find(star => star.key === key)?.ratio ?? -1
  return { stars, satellites: milestones.map(node => ({ ...node, ratio: ratioOfParent(node.parentKey) })) }
}

/** The whole galaxy, in four draw calls however many memories there are. */
export function createScenery({ stars, satellites }: ReturnType<typeof nodesOf>, uniforms: Uniforms) {
  random(7) // the same dust on every visit
  const room = clamp(Math.sqrt(150 / stars.length), 1, 2) // few stars may be larger
  const starSprites = stars.map(({ position, mood, strength, ratio }) => ({
    position,
    ratio,
    color: deepen(rgb(moodDotStyle(mood).dot), 1.8),
    size: room * lerp(0.27, 1.05, strength ** 2.5),
    brightness: lerp(0.55, 1.2, strength),
  }))
  const milestoneSprites = satellites.map(({ position, category, ratio }) => ({
    position,
    ratio,
    color: deepen(rgb(milestoneCategoryStyle(category).color), 1.2),
    size: 0.44,
    brightness: 1.05,
  }))
  const moodAt = (ratio: number) => starSprites[Math.round(ratio * (stars.length - 1))]?.color ?? white
  const trails = satellites.flatMap((node, index) => orbitTrail(node, milestoneSprites[index]))
  return new Group().add(
    createLayer('cloud', clouds(), uniforms),
    createLayer('dust', [...distantStars(), ...armDust(moodAt), ...trails], uniforms),
    createLayer('star', starSprites, uniforms),
    createLayer('milestone', milestoneSprites, uniforms),
  )
}

/** The ring around the node in focus. */
export const createMarker = (uniforms: Uniforms) =>
  createLayer(
    'marker',
    [{ position: origin, color: champagne, size: 0.95, brightness: 1, ratio: -1 }],
    uniforms,
  )
