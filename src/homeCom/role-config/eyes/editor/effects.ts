import { clamp } from '@vueuse/core'
import type { AgentConfigRecord, EyeEffectFields } from '@/api/modules/agent'
import { isHexColor } from '@/utils/format/color'
import { isOn, readNumber, readObject } from '@/utils/format/values'

export const gazeModes = [
  { id: 'default', label: 'roleConfig.eyes.gazeDefault' },
  { id: 'leftRight', label: 'roleConfig.eyes.gazeLeftRight' },
] as const

export const blinkSpeeds = [
  { id: 'slow', label: 'roleConfig.eyes.speedSlow', seconds: 6.2 },
  { id: 'medium', label: 'roleConfig.eyes.speedMedium', seconds: 4.4 },
  { id: 'lively', label: 'roleConfig.eyes.speedLively', seconds: 2.8 },
] as const

/** `shape`, `mode` and `second` (a second glint) are what the hardware gets. */
export const highlightShapes = [
  { id: 'heart', label: 'roleConfig.eyes.shapeHeart', shape: 'heart', mode: 'pulse', second: false },
  { id: 'doubleStar', label: 'roleConfig.eyes.shapeDoubleStar', shape: 'star', mode: 'rotate', second: true },
  { id: 'star', label: 'roleConfig.eyes.shapeStar', shape: 'star', mode: 'rotate', second: false },
  { id: 'ripple', label: 'roleConfig.eyes.shapeRipple', shape: 'ripple', mode: 'static', second: false },
  {
    id: 'crescent',
    label: 'roleConfig.eyes.shapeCrescent',
    shape: 'crescent',
    mode: 'static',
    second: false,
  },
] as const

export const highlightColors = ['#FFFFFF', '#FFF3D4', '#FFD98A', '#FFC4D6', '#BFE0FB', '#C6F0DD']
export const lidColors = ['#000000', '#FFFFFF', '#E4CFA8', '#D8B98C', '#E8C2A6', '#DACBB6', '#D8BBB0']

export interface Highlight {
  enabled: boolean
  shape: (typeof highlightShapes)[number]['id']
  color: string
  /** From the eye's centre, in eye units. */
  pos: { x: number; y: number }
}

/** The effects that both eyes share. */
export interface Effects extends Omit<EyeEffectFields, 'highlightConfig'> {
  highlight: Highlight
}

export const defaultEffects = (): Effects => ({
  gazeEnabled: true,
  gazeMode: 'default',
  blinkEnabled: true,
  blinkSpeed: 'medium',
  blinkLidColor: '#E4CFA8',
  highlight: { enabled: true, shape: 'ripple', color: '#FFFFFF', pos: { x: 0, y: 0 } },
})

const highlightBound = 60

export function clampHighlight({ x, y }: Highlight['pos']) {
  const limit = (offset: number) => clamp(Math.round(offset), -highlightBound, highlightBound)
  return { x: limit(x), y: limit(y) }
}

export function buildHighlightConfig({ enabled, shape: id, color, pos }: Highlight): string {
  const { shape, mode, second } = highlightShapes.find(entry => entry.id === id)!
  return JSON.stringify({
    enabled,
    mode: enabled ? mode : 'none',
    shape,
    anchor: 'iris',
    points: 8,
    intensity: 1,
    speed: 1,
    color,
    pos: [Math.round(pos.x), Math.round(pos.y)],
    second: second ? { pos: [14, 12], scale: 0.62, intensity: 0.85 } : { scale: 0 },
  })
}

function readHighlight(stored: unknown, current: Highlight): Highlight {
  const config = readObject(stored)
  if (!Object.keys(config).length) return current
  const { enabled, mode, shape, second, color, pos } = config
  const hasSecond = readNumber(readObject(second).scale) > 0
  const candidates = highlightShapes.filter(entry => entry.shape === shape)
  return {
    enabled: enabled !== false && mode !== 'none',
    shape: (candidates.find(entry => entry.second === hasSecond) ?? candidates[0])?.id ?? current.shape,
    color: isHexColor(color) ? color : current.color,
    pos:
      Array.isArray(pos) && pos.length >= 2 ? { x: readNumber(pos[0]), y: readNumber(pos[1]) } : current.pos,
  }
}

/** A malformed field keeps its current value. */
export const readEffects = (record: AgentConfigRecord, current: Effects): Effects => ({
  gazeEnabled: isOn(record.gazeEnabled ?? true),
  gazeMode: gazeModes.find(({ id }) => id === record.gazeMode)?.id ?? current.gazeMode,
  blinkEnabled: isOn(record.blinkEnabled ?? true),
  blinkSpeed: blinkSpeeds.find(({ id }) => id === record.blinkSpeed)?.id ?? current.blinkSpeed,
  blinkLidColor: isHexColor(record.blinkLidColor) ? record.blinkLidColor : current.blinkLidColor,
  highlight: readHighlight(record.highlightConfig, current.highlight),
})

export const effectFields = ({ highlight, ...others }: Effects): EyeEffectFields => ({
  ...others,
  highlightConfig: buildHighlightConfig(highlight),
})
