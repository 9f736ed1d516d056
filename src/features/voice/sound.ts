import { onScopeDispose, reactive, watch } from 'vue'
import { AudioPlayer } from '@/platform/audio-player'
import { onPageHide } from '@/shell/pages'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'

const idle = { playing: false, muted: false, currentTime: 0, duration: 0 }

export type Sound = ReturnType<typeof useSound>

let releaseActive: (() => void) | undefined

/** Stops the preview that is playing, for example before the microphone opens. */
export const stopSound = () => releaseActive?.()

/** A preview that is played on a tap. Only one plays at a time: starting one releases the other. */
export function useSound(url: () => string | undefined, failedText = 'common.playFailed') {
  const state = reactive({ ...idle })
  let player: AudioPlayer | undefined

  function release() {
    player?.destroy()
    player = undefined
    Object.assign(state, idle)
  }
  watch(url, release)
  onScopeDispose(release)
  onPageHide(() => player?.pause())

  function createPlayer(source: string) {
    if (releaseActive !== release) stopSound()
    releaseActive = release
    const created = new AudioPlayer(source)
    if (state.muted) created.setVolume(0)
    return created
      .on('timeUpdate', times => Object.assign(state, times))
      .on('pause', () => (state.playing = false))
      .on('play', () => (state.playing = true))
      .on('ended', () => {
        created.stop()
        Object.assign(state, { playing: false, currentTime: 0 })
      })
      .on('error', () => {
        release()
        showToast(t(failedText))
      })
  }

  function toggle() {
    const source = url()
    if (!source) return
    player ??= createPlayer(source)
    state.playing = !state.playing
    if (state.playing) player.play()
    else player.pause()
  }

  /** Does nothing until the sound has been played. */
  function seek(fraction: number) {
    if (!player || !state.duration) return
    state.currentTime = fraction * state.duration
    player.seek(state.currentTime)
  }

  function toggleMute() {
    state.muted = !state.muted
    player?.setVolume(state.muted ? 0 : 1)
  }

  return { state, url, toggle, seek, toggleMute }
}
