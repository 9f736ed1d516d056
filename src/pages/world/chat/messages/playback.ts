import { computed, proxyRefs } from 'vue'
import { useClipQueue } from '@/features/voice/clip-queue'
import type { Chat } from '../chat'
import type { ChatMessageRecord } from './message'

export function createPlayback(chat: Pick<Chat, 'list' | 'history' | 'preferences' | 'voiceInput'>) {
  const clips = useClipQueue<ChatMessageRecord>({
    urlsOf: record => (record.clips?.length ? record.clips : chat.history.resolveHistoryAudioList(record)),
    exists: record => chat.list.messages.includes(record),
  })

  function enqueueAutoPlay(record: ChatMessageRecord, url: string) {
    if (!chat.preferences.muted && !chat.voiceInput.isRecording) clips.autoPlay(record, url)
  }

  function toggleTranscript(record: ChatMessageRecord) {
    record.showText = !record.showText
  }

  return proxyRefs({
    playing: clips.playing,
    isPlaying: computed<boolean>(() => !!clips.playing.value),
    enqueueAutoPlay,
    togglePlay: clips.toggle,
    stopPlayback: clips.stop,
    toggleTranscript,
  })
}
