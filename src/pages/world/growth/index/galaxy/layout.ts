import { clamp } from '@vueuse/core'
import type { Engram, GrowthMilestone } from '@/api/modules/growth'
import { hashText } from '@/utils/format/hash'
import { readNumber } from '@/utils/format/values'
import type { GalaxyMemory, GalaxyMilestone, GalaxySceneData, Position } from './contract'

export const maxMemories = 300

/** UTC midnight of a YYYY-MM-DD date, or NaN. */
function galaxyDateStamp(date?: string | null): number {
  const day = String(date).slice(0, 10)
  return /^\d{4}-\d\d-\d\d$/.test(day) ? Date.parse(`${day}T00:00:00Z`) : NaN
}

function galaxyNodeKey(record: Omit<Engram, 'date'> & GrowthMilestone, kind: string, index: number): string {
  const id = record.id || record.engram_id || record.milestone_id || record.uuid
  const words = [record.date, record.tag, record.title, record.content].filter(Boolean).join('|')
  return id ? `${kind}:${id}` : `${kind}:h${hashText(words || String(index || '')).toString(36)}`
}

/** By date, the undated last; equal ones keep their order. */
function orderGalaxyEntries<Entry extends Engram | GrowthMilestone>(records: readonly Entry[], kind: string) {
  const rank = (stamp: number) => (Number.isNaN(stamp) ? Number.MAX_SAFE_INTEGER : stamp)
  return records
    .map((record, sourceIndex) => ({
      record,
      sourceIndex,
      stamp: galaxyDateStamp(record.date),
      key: galaxyNodeKey(record, kind, sourceIndex),
    }))
    .sort((a, b) => rank(a.stamp) - rank(b.stamp))
}

/** The place of an entry among `count`, from 0 for the oldest to 1 for the newest. */
export const ratioOf = (index: number, count: number) => (count > 1 ? index / (count - 1) : 1)

/** Two and a half turns that rise and widen with `ratio`. `turn` gives the same arm further round the axis. */
export function spiralPoint(ratio: number, turn = 0): Position {
  const angle = -Math.PI / 2 + ratio * 5 * Math.PI
  const radius = 0.85 + 3.75 * ratio
  return {
    x: Math.cos(angle + turn) * radius,
    y: 6.2 * (ratio - 0.5) + 0.34 * Math.sin(angle / 2),
    z: 0.72 * Math.sin(angle + turn) * radius,
  }
}

function galaxySpiralPosition(ratio: number, key: string, count: number): Position {
  if (count <= 1) return { x: 0, y: 0, z: 0 }
  const jitter = (axis: string, scale: number) => ((hashText(`${key}:${axis}`) / 4294967295) * 2 - 1) * scale
  const { x, y, z } = spiralPoint(ratio)
  return { x: x + jitter('x', 0.18), y: y + jitter('y', 0.14), z: z + jitter('z', 0.2) }
}

export const orbitPoint = ({ x, y, z }: Position, orbit: number, angle: number): Position => ({
  x: x + Math.cos(angle) * orbit,
  y: y + Math.sin(angle) * orbit * 0.58,
  z: z + Math.sin(0.73 * angle) * orbit * 0.7,
})

/** The earlier one on a tie, and 0 when no stamp is valid. */
function nearestIndex(stamps: number[], stamp: number): number {
  const gaps = stamps.map(other => (Number.isNaN(other) ? Infinity : Math.abs(other - stamp)))
  return gaps.indexOf(Math.min(...gaps))
}

function layoutGalaxyMilestones(
  milestones: readonly GrowthMilestone[],
  memories: GalaxyMemory[],
  stamps: number[],
) {
  const placed: GalaxyMilestone[] = []
  orderGalaxyEntries(milestones, 'milestone').forEach(({ record, sourceIndex, stamp, key }, index) => {
    const ratio = ratioOf(index, milestones.length)
    const parent = memories.at(
      Number.isNaN(stamp) ? Math.round(ratio * (memories.length - 1)) : nearestIndex(stamps, stamp),
    )
    const parentKey = parent?.key ?? ''
    const siblings = placed.filter(other => other.parentKey === parentKey).length
    const orbitAngle = ((hashText(key) % 360) / 180) * Math.PI + 1.7 * siblings
    const orbit = 0.48 + 0.11 * Math.min(3, siblings)
    const position = orbitPoint(parent?.position ?? galaxySpiralPosition(ratio, key, 2), orbit, orbitAngle)
    placed.push({
      key,
      type: 'milestone',
      sourceIndex,
      category: record.category || 'other',
      parentKey,
      orbit,
      orbitAngle,
      position,
    })
  })
  return placed
}

/** The same data gives the same galaxy on every visit. The stamps are NaN when no memory has a date. */
export function layoutGalaxy(engrams: readonly Engram[], milestones: readonly GrowthMilestone[]) {
  const entries = orderGalaxyEntries(engrams, 'memory').slice(-maxMemories)
  const memories = entries.map(({ record, sourceIndex, key }, index): GalaxyMemory => ({
    key,
    type: 'memory',
    sourceIndex,
    mood: record.mood || 'other',
    strength: clamp(readNumber(record.decayed_strength), 0, 1),
    position: galaxySpiralPosition(ratioOf(index, entries.length), key, entries.length),
  }))
  const stamps = entries.map(({ stamp }) => stamp)
  const dated = stamps.filter(Number.isFinite)
  const scene: GalaxySceneData = {
    memories,
    milestones: layoutGalaxyMilestones(milestones, memories, stamps),
  }
  return { scene, startStamp: dated[0] ?? NaN, endStamp: dated.at(-1) ?? NaN }
}
