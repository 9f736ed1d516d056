import { proxyRefs, ref } from 'vue'
import { api } from '@/api'
import type { Id } from '@/api/call'
import { useClipQueue } from '@/features/voice/clip-queue'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { exclusive } from '@/utils/async/exclusive'
import { readList } from '@/utils/format/values'
import type { Play } from '../play'

/** Reads a message aloud, in one clip for each speaker's part where the speakers have voices of their own. */
export function createSpeech(play: Play) {
  const loading = ref(false)
  let requestError: unknown

  const clips = useClipQueue<Id>({
    async urlsOf(messageId) {
      requestError = undefined
      const perCharacter = readList(play.state?.speakers).some(({ voiceId }) => voiceId)
      try {
        const speech = await api.story.speakMessage(messageId, perCharacter)
        const urls = readList(speech?.clips).flatMap(({ audio }) => audio || [])
        return urls.length || !speech?.audio ? urls : [speech.audio]
      } catch (error) {
        requestError = error
        return []
      }
    },
    onFailure() {
      clips.stop()
      showFailure(requestError, t('story.speakFail'))
    },
  })

  return proxyRefs({
    speakingId: clips.playing,
    loading,
    toggle: exclusive(loading, clips.toggle),
    stop: clips.stop,
  })
}
