import { clamp } from '@vueuse/core'
import type { EyeRecord } from '@/api/modules/agent'
import { readNumber, readObject } from '@/utils/format/values'
import { ossImageUrl } from '@/utils/media/images'

export type Side = 'L' | 'R'
export const sides: Side[] = ['L', 'R']
export const otherSide = (side: Side): Side => (side === 'L' ? 'R' : 'L')

/** In eye units: the eye is a disc of `eyeSize` across with the origin at its centre. */
export const eyeSize = 240
export const irisBaseSize = 132
const eyeScaleMin = 0.3
const eyeScaleMax = 5

export const defaultSclera = '#FFFFFF'

export interface Placement {
  /** The offset of the iris; positive to the right and down. */
  x: number
  y: number
  scale: number
  /** Clockwise, in whole degrees. */
  rotation: number
}

/** What an eye shows is the first that it has of `animId`, `preset` and `image`. */
export interface EyeEditState extends Placement {
  scleraColor: string
  animId: string
  preset: string
  /** The owner's own picture: its object path, and the URL that shows it. */
  image?: { path: string; url: string }
}

export const centred: Placement = { x: 0, y: 0, scale: 1, rotation: 0 }
export const noIris = { animId: '', preset: '', image: undefined }
export const emptyEye: EyeEditState = { ...centred, ...noIris, scleraColor: defaultSclera }

export const hasIris = (eye: EyeEditState) => Boolean(eye.animId || eye.preset || eye.image)

const clampScale = (scale: number) => clamp(scale || 1, eyeScaleMin, eyeScaleMax)

const normalizeRotation = (degrees: number) => ((Math.round(degrees) % 360) + 360) % 360

/** The largest offset on each axis. An iris that is larger than the eye may move by half of its overflow. */
function eyeMoveBound(scale: number): number {
  const clamped = clampScale(scale)
  return Math.max(eyeSize / 2 - 32 * clamped, (irisBaseSize * clamped - eyeSize) / 2)
}

export function withinBounds({ x, y, scale }: Omit<Placement, 'rotation'>) {
  const bound = eyeMoveBound(scale)
  return { x: clamp(x, -bound, bound), y: clamp(y, -bound, bound), scale: clampScale(scale) }
}

/** The rotation whose handle points at this offset from the centre; 0 is straight up. */
export const rotationTowards = (x: number, y: number) =>
  normalizeRotation((Math.atan2(y, x) * 180) / Math.PI + 90)

export const mirroredPlacement = ({ x, y, scale, rotation }: Placement): Placement => ({
  x: 0 - x, // never -0
  y,
  scale,
  rotation: normalizeRotation(-rotation),
})

export const storedImage = (path?: string | null) => (path ? { path, url: ossImageUrl(path) } : undefined)

const readText = (value: unknown) => (['string', 'number'].includes(typeof value) ? String(value || '') : '')

export function readPositioningPath(stored: unknown): string {
  const { positioningImageUrl, imageUrl } = readObject(stored)
  return readText(positioningImageUrl) || readText(imageUrl)
}

/** Malformed fields take their defaults. An offset beyond the bound stays until the eye is moved or saved. */
export function readEye(stored: unknown): EyeEditState {
  const record = readObject(stored)
  const preset = readText(record.presetId)
  return {
    x: readNumber(record.x),
    y: readNumber(record.y),
    scale: clampScale(Math.max(0, readNumber(record.scale))),
    rotation: normalizeRotation(readNumber(record.rotation)),
    scleraColor: readText(record.scleraColor) || defaultSclera,
    animId: readText(record.irisAssetId) || readText(record.animId),
    preset,
    image: preset ? undefined : storedImage(readPositioningPath(record)),
  }
}

export const buildEyePayload = (eye: EyeEditState, positioningImageUrl: string): EyeRecord => ({
  presetId: eye.preset,
  ...withinBounds(eye),
  rotation: eye.rotation,
  scleraColor: eye.scleraColor,
  positioningImageUrl,
  irisAssetId: eye.animId,
  cleared: !hasIris(eye),
})
