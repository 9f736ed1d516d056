/*
 * Fetches a sample's URL, plays it and derives the state of each button from the marked key and
 * the loader. `toggle` ends what is running, takes the audio focus, marks the button and starts
 * the load, whose result creates the player. The end of a sample, a failure and the speaker's
 * callback all lead to `stop`.
 */
import { ref } from 'vue'
import { api } from '@/api'
import { useSpeaker } from '@/features/voice/speaker'
import { takeFocus } from '@/platform/audio-focus'
import { AudioPlayer } from '@/platform/audio-player'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { useLoader } from '@/utils/async/loader'

export type Audition = ReturnType<typeof useAudition>

/** Plays one sample at a time. Each play button has a key of its own, because two may share a recording. */
export function useAudition() {
  const markedKey = ref('')
  let player: AudioPlayer | undefined

  const url = useLoader(
    // `playUrl` throws for an empty token.
    async (audioId: string) => api.agent.playUrl((await api.voiceprint.getAudioToken(audioId)).data),
    {
      onData(source) {
        player = new AudioPlayer(source, speaker).on('ended', stop).on('error', fail)
        player.play()
      },
      onError: fail,
    },
  )

  function stop() {
    // A URL still on its way would otherwise create a player after the stop.
    url.cancel()
    player?.destroy()
    player = undefined
    markedKey.value = ''
  }
  const speaker = useSpeaker(stop)

  function fail(error: unknown) {
    stop()
    showFailure(error, t('voiceprint.audioLoadFailed'))
  }

  const stateOf = (key: string) => (key !== markedKey.value ? 'idle' : url.loading ? 'loading' : 'playing')

  function toggle(key: string, audioId?: string) {
    // Read before `stop`, which removes the mark. A tap on a playing button ends there, while a
    // tap during loading starts the load afresh.
    const wasPlaying = stateOf(key) === 'playing'
    stop()
    if (wasPlaying) return
    if (!audioId) return showToast(t('voiceprint.noAudioSample'))
    if (!takeFocus(speaker)) return
    markedKey.value = key
    void url.load(audioId)
  }

  return { stateOf, toggle, stop }
}
