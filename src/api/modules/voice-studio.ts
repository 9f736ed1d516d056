import type { Flag, Id } from '../call'

/** A bought slot that is filled by cloning or design, or a saved mix. */
export interface VoiceSlot {
  id: Id
  name?: string | null
  /** An object path. */
  previewUrl?: string | null
  /** 0 is empty, 1 saved, 3 in training and 7 waiting to be saved; 2, 4, 5 and 6 have failed. */
  voiceStatus?: number | string | null
  voiceStatusMsg?: string | null
  auditStatus?: 'pending' | 'rejected' | (string & {}) | null
  auditReason?: string | null
  mixSlot?: Flag | null
  /** Attempts left. Saving a clone or a design uses one. */
  availableCnt?: number | null
  createDate?: string | number | null
}

export interface SpeechSettings {
  speed: number
  volume: number
  /** Semitones. */
  pitch: number
  emotion: string
}

export type MixMode = 'single' | 'mix'

/** The latest clone of a slot, or the settings of a saved mix. Voices are named by their codes. */
export interface CloneDetail
  extends
    Pick<VoiceSlot, 'name' | 'previewUrl' | 'voiceStatus' | 'voiceStatusMsg'>,
    Partial<Record<'speed' | 'volume' | 'pitch', number | string | null>> {
  emotion?: string | null
  voiceMode?: string | null
  voiceId?: Id | null
  /** A list, or the same as JSON. */
  timbreWeights?: string | { voice_id?: Id; voiceId?: Id; weight?: number | string }[] | null
}

/** A voice that may go into a mix. Its code comes under one of three names. */
export interface MixVoice extends Partial<Record<'voiceId' | 'ttsVoice' | 'voiceCode', string | null>> {
  id: Id
  name?: string | null
  /** An object path or a URL. */
  voiceDemo?: string | null
  sort?: number | string | null
}

export interface MixPayload extends SpeechSettings {
  /** Null creates a mix. */
  id: string | null
  name: string
  mode: MixMode
  /** The code of the single voice. */
  voiceId: string
  /** Codes with percentages that add up to 100. */
  timbreWeights: { voiceId: string; weight: number }[]
}

export interface VoiceDesignPreview {
  voiceId?: string
  previewUrl?: string
}

export interface DollSong {
  id: Id
  songName?: string | null
  /** An object path. */
  songUrl?: string | null
  /** 0 is not fused, 1 fused, 2 fusing and 3 failed. */
  isFusion?: number | string | null
  ttsModelName?: string | null
  ttsVoiceName?: string | null
}

export type SongDraft = Record<'songUrl' | 'songName' | 'ttsModelId' | 'ttsVoiceId', string>
