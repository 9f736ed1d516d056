import { computed, proxyRefs, ref, watch } from 'vue'
import { useClipQueue } from '@/features/voice/clip-queue'
import { readStorage, writeStorage } from '@/platform/storage'
import { useTimer } from '@/utils/async/timer'
import type { GroupChatMessage, MessageList, Voice } from './message'

const autoPlayKey = 'groupChatAutoPlay'

export type Playback = ReturnType<typeof createPlayback>

export function createPlayback(list: MessageList, canAutoPlay: () => boolean) {
  const isAutoPlayOn = ref(readStorage(autoPlayKey) !== 'off')
  const clips = useClipQueue<Voice>({
    urlsOf: voice => [voice.audioUrl],
    exists: voice => list.messages.some(message => message.voice === voice),
  })
  watch(clips.playing, voice => voice && (voice.unread = false), { flush: 'sync' })

  const delay = useTimer()
  let waiting: Voice[] = []

  /** Plays the voices of new replies once their rows have appeared. */
  function enqueue(messages: GroupChatMessage[]) {
    waiting.push(...messages.flatMap(({ voice }) => voice ?? []))
    delay.start(220, () => {
      if (isAutoPlayOn.value && canAutoPlay())
        for (const voice of waiting) clips.autoPlay(voice, voice.audioUrl)
      waiting = []
    })
  }

  function stop() {
    waiting = []
    clips.stop()
  }

  return proxyRefs({
    playing: clips.playing,
    togglePlay: clips.toggle,
    enqueue,
    stop,
    autoPlay: computed<boolean>({
      get: () => isAutoPlayOn.value,
      set(isOn) {
        isAutoPlayOn.value = isOn
        writeStorage(autoPlayKey, isOn ? 'on' : 'off')
        if (!isOn) stop()
      },
    }),
    /** The fields of every request that dolls answer. */
    replyFields: () => ({ replyFormat: 'mp3', replyMode: isAutoPlayOn.value ? undefined : 'text' }),
  })
}
