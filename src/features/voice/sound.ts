import { onScopeDispose, reactive, watch } from 'vue'
import { AudioPlayer } from '@/platform/audio-player'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { useSpeaker } from './speaker'

const idle = { playing: false, muted: false, currentTime: 0, duration: 0 }

export type Sound = ReturnType<typeof useSound>

/** A preview that is played on a tap. When something else interrupts it, another tap goes on with it. */
export function useSound(url: () => string | undefined, failedText = 'common.playFailed') {
  const state = reactive({ ...idle })
  let player: AudioPlayer | undefined

  function stop() {
    player?.destroy()
    player = undefined
    Object.assign(state, idle)
  }
  watch(url, stop)
  onScopeDispose(stop)

  function pause() {
    player?.pause()
    state.playing = false // a player that was not allowed to start emits no event
  }
  const speaker = useSpeaker(pause)

  function createPlayer(source: string) {
    const created = new AudioPlayer(source, speaker)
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
        stop()
        showToast(t(failedText), { icon: 'error' })
      })
  }

  function toggle() {
    const source = url()
    if (!source) return
    player ??= createPlayer(source)
    if (state.playing) return pause()
    state.playing = true
    player.play()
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

  return { state, url, toggle, stop, seek, toggleMute }
}
