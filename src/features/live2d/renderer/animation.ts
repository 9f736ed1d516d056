import { clamp } from '@vueuse/core'
import { readNumber } from '@/utils/format/values'
import type { Preset } from './presets'

const { sin, cos, abs, PI } = Math
const vowels = ['ParamA', 'ParamI', 'ParamU', 'ParamE', 'ParamO']
/** In units of 1/60 s, like every time here. */
const reactionLength = 42
const closedMouth = 0.005

export type Animation = ReturnType<typeof createAnimation>

/** Breath, gaze, the reaction to a tap and the lips. `blend` moves parameters towards values by a weight. */
export function createAnimation(blend: (values: Preset, weight: number) => void) {
  let time = 0
  let speaking = false
  let mouth = 0
  let reactionLeft = 0
  let target: { x: number; y: number } | undefined
  const gaze = { x: 0, y: 0 }
  const vowelLevels = vowels.map(() => 0)

  function turnHead(phase: number) {
    const rate = target ? 0.22 : 0.08
    const x = (gaze.x += ((target?.x ?? 0) - gaze.x) * rate)
    const y = (gaze.y += ((target?.y ?? 0) - gaze.y) * rate)
    blend({ ParamAngleX: 26 * x + 2 * sin(0.35 * phase) }, 0.85)
    blend({ ParamAngleY: 20 * y + 1.5 * cos(0.32 * phase) }, 0.85)
    blend({ ParamAngleZ: -8 * x }, 0.7)
    blend({ ParamBodyAngleX: 8 * x, ParamBodyAngleY: 6 * y }, 0.6)
    blend({ ParamEyeBallX: x, ParamEyeBallY: y }, 0.9)
  }

  function playReaction(delta: number) {
    reactionLeft = Math.max(0, reactionLeft - delta)
    const angle = (reactionLeft / reactionLength) * PI
    const strength = sin(angle)
    blend({ ParamEyeLOpen: 1 + 0.35 * strength, ParamEyeROpen: 1 + 0.35 * strength }, 0.9)
    blend({ ParamCheek: 0.6 * strength }, 0.8)
    if (!speaking) blend({ ParamMouthForm: 0.3 + 0.5 * strength, ParamMouthOpenY: 0.45 * strength }, 0.8)
    blend({ ParamBodyAngleZ: 6 * sin(3 * angle) }, 0.7)
  }

  /** Follows the speaking flag, not the audio. */
  function applyLipSync(phase: number) {
    const opening = speaking ? 0.12 + 0.68 * (0.72 * abs(sin(1.8 * phase)) + 0.28 * abs(sin(1.1 * phase))) : 0
    mouth += (opening - mouth) * (opening > mouth ? 0.35 : 0.22)
    if (mouth < closedMouth) mouth = 0
    blend({ ParamMouthOpenY: mouth }, 1)
    const spoken = speaking ? Math.floor(0.7 * phase) % vowels.length : -1
    vowels.forEach((id, index) => {
      vowelLevels[index] += ((index === spoken ? mouth : 0) - vowelLevels[index]) * 0.2
      blend({ [id]: vowelLevels[index] }, 1)
    })
  }

  return {
    tick(delta = 1) {
      time += delta
      const phase = time / 12
      blend({ ParamBreath: 0.5 + 0.45 * sin(0.9 * phase) }, 0.08)
      turnHead(phase)
      if (reactionLeft) playReaction(delta)
      if (speaking || mouth) applyLipSync(phase)
    },
    setSpeaking: (value: boolean) => void (speaking = value),
    /** Holds the gaze on a point until `release`: x to the right, y upwards, each from -1 to 1. */
    focus(x = 0, y = 0) {
      target = { x: clamp(readNumber(x), -1, 1), y: clamp(readNumber(y), -1, 1) }
    },
    release: () => void (target = undefined),
    react: () => void (reactionLeft = reactionLength),
  }
}
