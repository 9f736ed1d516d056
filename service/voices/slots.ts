import { randomUUID } from 'node:crypto'
import type { MixPayload } from '../../src/api/modules/voice-studio'
import type { Timbre } from '../chat/voice'
import { dayFromNow } from '../dates'
import { lineFor, type Stored } from '../language'
import { voicesByModel } from '../role/models'
import { sampleUserId, slice, userSlice, type State, type UserScope } from '../state'

const tiers = {
  free: { attempts: 0, mixVoices: 2, mixSlots: 1 },
  WAVEYOUN1: { attempts: 1, mixVoices: 3, mixSlots: 3 },
  WAVEYOUN: { attempts: 6, mixVoices: 4, mixSlots: Infinity },
}
type Tier = keyof typeof tiers

export interface Slot {
  id: string
  userId: number
  name: string
  /** A mix is "free". */
  tier: Tier
  attempts: number
  createDate: string
  /** The saved voice. */
  timbre?: Timbre
  /** A clone that has not been saved. Without a timbre it fails. */
  clone?: { timbre?: Timbre; checks: number }
  mix?: MixPayload
}

const sampleSlot = { userId: sampleUserId, tier: 'WAVEYOUN1', attempts: 0 } as const

/** The slots of all users, the newest first: a doll keeps its owner's voice when others talk to it. */
const allSlots = slice((): { slots: Slot[] } => ({
  slots: [
    {
      ...sampleSlot,
      id: '4003',
      name: '午后红茶',
      tier: 'free',
      createDate: dayFromNow(-3),
      timbre: { pitch: 202, speed: 0.9 },
      mix: {
        id: '4003',
        name: '午后红茶',
        mode: 'mix',
        voiceId: '',
        speed: 0.9,
        volume: 1,
        pitch: 0,
        emotion: 'auto',
        timbreWeights: [
          { voiceId: 'code-voice-moon', weight: 60 },
          { voiceId: 'code-voice-lamp', weight: 40 },
        ],
      },
    },
    { ...sampleSlot, id: '4002', name: '我的娃音 2', attempts: 1, createDate: dayFromNow(-9) },
    { ...sampleSlot, id: '4001', name: '枕边故事', createDate: dayFromNow(-40), timbre: { pitch: 188 } },
  ],
}))

export const slotsOf = (scope: UserScope) =>
  allSlots(scope).slots.filter(({ userId }) => userId === scope.user.id)

export function addSlot(scope: UserScope, tier: Tier): Slot {
  const { slots } = allSlots(scope)
  const slot = {
    id: String(4001 + slots.length),
    userId: scope.user.id,
    name: `${lineFor(scope, { zh: '我的娃音', en: 'My voice' })} ${slotsOf(scope).filter(({ mix }) => !mix).length + 1}`,
    tier,
    attempts: tiers[tier].attempts,
    createDate: dayFromNow(0),
  }
  slots.unshift(slot)
  return slot
}

/** The limits of the best tier that the user has bought. */
export function limitsOf(scope: UserScope) {
  const bought = slotsOf(scope).map(({ tier }) => tier)
  if (bought.includes('WAVEYOUN')) return tiers.WAVEYOUN
  return bought.includes('WAVEYOUN1') ? tiers.WAVEYOUN1 : tiers.free
}

/** The slots that hold a voice. */
export const savedVoicesOf = (scope: UserScope) =>
  slotsOf(scope).flatMap(({ id, name, timbre, mix }) => (timbre ? [{ id, name, timbre, isMix: !!mix }] : []))

export const presetVoices = Object.values(voicesByModel)
  .flat()
  .map(({ id, name, pitch, isPlusOnly }) => ({ id, name, isPlusOnly, timbre: { pitch } }))

/** A preset voice, or any user's saved one. */
export const findVoice = (
  scope: { state: State },
  voiceId: unknown,
): Partial<Stored<Slot, 'name'>> | undefined =>
  [...presetVoices, ...allSlots(scope).slots].find(({ id }) => id === voiceId)

/** Designed voices that have been previewed, by their ids. */
export const designsOf = userSlice(() => new Map<string, Timbre>())

/** What each preview says, by its object path. The audio is synthesised when it is played. */
export const previewsOf = slice(() => new Map<string, { timbre: Timbre; text: string }>())

export const demoText = '你好呀，以后就用这个声音陪你说话，好不好？'

/** The same voice and text keep their path, so that reloading a list does not interrupt its player. */
export function previewPath(scope: { state: State }, timbre: Timbre, text = demoText): string {
  const previews = previewsOf(scope)
  const known = [...previews].find(([, preview]) => preview.timbre === timbre && preview.text === text)
  const path = known?.[0] ?? `voices/${randomUUID()}.mp3`
  previews.set(path, { timbre, text })
  return path
}
