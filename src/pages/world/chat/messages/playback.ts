import { proxyRefs, watch } from 'vue'
import { api } from '@/api'
import { useClipQueue } from '@/features/voice/clip-queue'
import type { Preferences } from '../settings/preferences'
import type { ChatMessageRecord, MessageList } from './message'

export type Playback = ReturnType<typeof createPlayback>

export function createPlayback(list: MessageList, preferences: Preferences) {
  const clips = useClipQueue<ChatMessageRecord>({
    urlsOf: record => (record.clips?.length ? record.clips : resolveHistoryAudioList(record)),
    exists: record => list.messages.includes(record),
  })

  watch(
    () => preferences.muted,
    muted => muted && clips.stop(),
  )

  function enqueueAutoPlay(record: ChatMessageRecord, url: string) {
    if (!preferences.muted) clips.autoPlay(record, url)
  }

  function toggleTranscript(record: ChatMessageRecord) {
    record.showText = !record.showText
  }

  return proxyRefs({
    playing: clips.playing,
    enqueueAutoPlay,
    togglePlay: clips.toggle,
    stopPlayback: clips.stop,
    toggleTranscript,
  })
}

/** Fetches the audio URLs of a history message and caches them on it. */
async function resolveHistoryAudioList(record: ChatMessageRecord): Promise<string[]> {
  const clips = await Promise.all(
    (record.audioIds ?? []).map(async id => {
      const token = await api.agent.getAudioId(id).then(
        reply => reply.data,
        () => '',
      )
      return token && api.agent.playUrl(token)
    }),
  )
  return (record.clips = clips.filter(Boolean))
}
