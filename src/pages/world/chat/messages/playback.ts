import { getCurrentScope, onScopeDispose, proxyRefs, ref } from 'vue'
import { AudioPlayer } from '@/platform/audio-player'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import type { Chat } from '../chat'
import type { ChatMessageRecord } from './message'

interface Clip {
  record: ChatMessageRecord
  url: string
  player?: AudioPlayer
}

/** Everything that is heard, one clip after the other; the next one is loaded while the last still plays. */
export function createPlayback(chat: Pick<Chat, 'list' | 'history' | 'preferences' | 'voiceInput'>) {
  const scope = getCurrentScope()!
  let queue: Clip[] = []
  let playing: Clip | undefined
  const isPlaying = ref(false)
  /** The message that the user tapped last, and whether to hear it or to have silence. */
  let tapped: ChatMessageRecord | undefined
  let silenced: ChatMessageRecord | undefined

  /** Speech that arrives is heard at once, unless the user speaks, wants silence or stopped this very answer. */
  function enqueueAutoPlay(record: ChatMessageRecord, url: string) {
    const isWanted = record !== silenced && !chat.preferences.muted && !chat.voiceInput.isRecording
    if (isWanted) enqueue(record, [url])
  }

  function enqueue(record: ChatMessageRecord, urls: string[]) {
    if (!scope.active) return // what comes after the page was left is not heard
    queue.push(...urls.map(url => ({ record, url })))
    if (playing) prepare(queue[0])
    else playNext()
  }

  const prepare = (clip: Clip) => (clip.player ??= new AudioPlayer(clip.url))

  function playNext() {
    const last = playing
    last?.player?.destroy()
    queue = queue.filter(({ record }) => chat.list.messages.includes(record))
    playing = queue.shift()
    isPlaying.value = !!playing
    if (last && last.record !== playing?.record) last.record.isPlaying = false
    if (!playing) return
    playing.record.isPlaying = true
    prepare(playing).on('ended', playNext).on('error', skip).play()
    if (queue.length) prepare(queue[0])
  }

  function skip(error: unknown) {
    console.warn('[chat] a clip was not played', error)
    if (playing?.record === tapped) showToast(t('chat.audioPlayFailed'))
    tapped = undefined
    playNext()
  }

  function stopPlayback() {
    for (const clip of [playing, ...queue]) clip?.player?.destroy()
    if (playing) playing.record.isPlaying = false
    playing = tapped = undefined
    isPlaying.value = false
    queue = []
  }
  onScopeDispose(stopPlayback)

  /** Plays a message from its beginning, or stops it. */
  async function togglePlay(record: ChatMessageRecord) {
    const stops = record.isPlaying
    stopPlayback()
    silenced = stops ? record : undefined
    if (stops) return
    tapped = record
    const clips = record.clips?.length ? record.clips : await chat.history.resolveHistoryAudioList(record)
    if (tapped !== record || record.isPlaying) return // another tap came first
    if (clips.length) enqueue(record, clips)
    else showToast(t('chat.audioPlayFailed'))
  }

  function toggleTranscript(record: ChatMessageRecord) {
    record.showText = !record.showText
  }

  return proxyRefs({ isPlaying, enqueueAutoPlay, togglePlay, stopPlayback, toggleTranscript })
}
