import { shallowReactive, shallowRef } from 'vue'

// Decides who may sound. One voice plays at a time, only on the page on screen, and none during a recording. Music
// pauses for a voice and for a recording.

/** A source of voices, such as a queue of clips or a preview. */
export interface Speaker {
  /** Whether its page is on screen. */
  isOnScreen(): boolean
  /** Ends its voice, also one that is still loading. */
  stop(): void
}

/** Who asked last, even if its voice is still loading or has ended. */
let current: Speaker | undefined
/** The player of the voice that is heard. */
const voice = shallowRef<object>()
const silences = shallowReactive(new Set<symbol>())

/** Reactive. */
export const isSilenced = () => silences.size > 0
/** Whether music has to pause. Reactive. */
export const isVoiceActive = () => !!voice.value || isSilenced()

/**
 * Stops every other speaker. Call it on a tap, before the voice is loaded: the latest tap wins. When nothing may start
 * now, it stops this speaker and returns false.
 */
export function takeFocus(speaker: Speaker): boolean {
  const isAllowed = speaker.isOnScreen() && !isSilenced()
  if (!isAllowed) speaker.stop()
  else if (speaker !== current) {
    current?.stop()
    current = speaker
  }
  return isAllowed
}

/** Ends a speaker for good. */
export function removeSpeaker(speaker: Speaker) {
  speaker.stop()
  if (speaker === current) current = undefined
}

export const stopSpeaking = () => current?.stop()

/** Stops the voice, and lets none start until the returned function is called. */
export function startSilence(): () => void {
  const silence = Symbol()
  silences.add(silence)
  stopSpeaking()
  return () => void silences.delete(silence)
}

/** For the audio player only. */
export const voiceStarted = (player: object) => void (voice.value = player)
export const voiceEnded = (player: object) => void (player === voice.value && (voice.value = undefined))
