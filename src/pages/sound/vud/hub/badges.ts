import type { DollSong, VoiceSlot } from '@/api/modules/voice-studio'
import { t } from '@/texts'

export interface Badge {
  text: string
  tone: 'plain' | 'ok' | 'bad' | 'accent' | 'gold' | 'busy'
}

export const isMix = (slot: VoiceSlot) => String(slot.mixSlot) === '1'
export const hasAttempts = (slot: VoiceSlot) => Number(slot.availableCnt) > 0

const statusTones = ['plain', 'ok', 'bad', 'accent'] as const

/** The audit comes first, then "mix", then the slot's own status. */
export function slotBadge(slot: VoiceSlot): Badge {
  if (slot.auditStatus === 'pending') return { text: t('sound.auditPending'), tone: 'accent' }
  if (slot.auditStatus === 'rejected') {
    const reason = slot.auditReason?.trim()
    const text = reason ? t('sound.auditRejectedWithReason', { reason }) : t('sound.auditRejected')
    return { text, tone: 'bad' }
  }
  if (isMix(slot)) return { text: t('sound.mixSuccess'), tone: 'ok' }
  return {
    text: slot.voiceStatusMsg || t('sound.noFileUploaded'),
    tone: statusTones[Number(slot.voiceStatus ?? 0)] ?? 'gold',
  }
}

const fusionStates = [
  { key: 'sound.notFused', tone: 'plain', canFuse: true },
  { key: 'sound.fused', tone: 'ok', canFuse: false },
  { key: 'sound.fusing', tone: 'busy', canFuse: false },
  { key: 'sound.fusionFailed', tone: 'bad', canFuse: true },
] as const

export function songBadge(song: DollSong): Badge & { canFuse: boolean } {
  const { key, ...state } = fusionStates[Number(song.isFusion)] ?? fusionStates[0]
  return { text: t(key), ...state }
}
