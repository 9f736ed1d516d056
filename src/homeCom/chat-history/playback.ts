import { computed, proxyRefs, shallowRef } from 'vue'
import { api } from '@/api'
import { useClipQueue } from '@/features/voice/clip-queue'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import type { HistoryMessage } from './records'

/** Plays one stored message at a time. It is marked from the tap on, so a second tap also cancels the wait. */
export function useHistoryPlayback() {
  const clips = useClipQueue<HistoryMessage>({
    async urlsOf({ audioId }) {
      const response = await api.agent.getAudioId(audioId!).catch(() => undefined)
      return response?.data ? [api.agent.playUrl(response.data)] : []
    },
    onFailure: (): void =>
      void showToast(t(clips.playing.value ? 'chat.audioPlayFailed' : 'chat.getAudioFailed'), {
        icon: 'error',
      }),
  })
  const awaitingToken = shallowRef<HistoryMessage>()
  const marked = computed(() => clips.playing.value ?? awaitingToken.value)

  async function toggle(message: HistoryMessage) {
    awaitingToken.value = marked.value === message ? undefined : message
    if (!awaitingToken.value) return clips.stop()
    await clips.toggle(message)
    if (awaitingToken.value === message) awaitingToken.value = undefined
  }

  return proxyRefs({ marked, toggle })
}
