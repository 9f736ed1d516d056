import { onScopeDispose } from 'vue'
import { releaseAudioTempFile, writeAudioTempFile } from '@/platform/audio-files'
import type { ChatServerMessage } from '@/utils/app-chat-client'
import type { Chat } from './chat'
import type { ChatMessageRecord } from './message'
import { estimateDuration, stripMp3ContainerNoise } from './reply-audio'

/** One answer, from its start to its stop. */
interface Round {
  /** The bubble that fills. */
  record?: ChatMessageRecord
  /** The bubble that waits for this answer. */
  awaited?: ChatMessageRecord
  /** The service took the answer back: nothing more of it is shown or heard. */
  superseded?: boolean
}

/** The streamed answer becomes one bubble: its text grows, its sound is heard piece by piece. */
export function createReplyTurn(chat: Pick<Chat, 'list' | 'textTurn' | 'playback'>) {
  let round: Round | undefined
  /** The next answer replaces one that was withdrawn. */
  let regenerated = false
  const files: string[] = []
  onScopeDispose(() => files.forEach(releaseAudioTempFile))

  function beginAssistantTurn(): Round {
    chat.textTurn.cancelEmptyReplyFailure()
    return (round = { awaited: chat.textTurn.pendingTurn })
  }

  function recordOf(round: Round): ChatMessageRecord {
    if (round.record) return round.record
    const record =
      chat.textTurn.takePendingTurn() ?? chat.list.pushMessage({ role: 'assistant', type: 'voice', text: '' })
    Object.assign(record, { showText: true, regenerated })
    regenerated = false
    return (round.record = record)
  }

  function handleTtsSentenceClip(text: string, message: ChatServerMessage) {
    const current = (round ??= beginAssistantTurn())
    if (current.superseded) return
    const record = recordOf(current)
    record.text += text
    record.duration = estimateDuration(record.text)
    const url = extractTtsAudioUrl(message)
    if (url) attachClip(record, url)
    void chat.list.follow()
  }

  function handleSentenceAudio(frame: ArrayBuffer) {
    const current = (round ??= beginAssistantTurn())
    if (current.superseded) return
    const isFirst = !current.record?.clips?.length
    const url = writeAudioTempFile(stripMp3ContainerNoise(new Uint8Array(frame), !isFirst))
    if (!url) return
    files.push(url)
    attachClip(recordOf(current), url)
    void chat.list.follow()
  }

  function attachClip(record: ChatMessageRecord, url: string) {
    record.clips = [...(record.clips ?? []), url]
    chat.playback.enqueueAutoPlay(record, url)
  }

  function endAssistantTurn() {
    const awaited = round?.awaited
    round = undefined
    // The bubble of a newer message still waits for its own answer.
    if (awaited && awaited === chat.textTurn.pendingTurn) chat.textTurn.scheduleEmptyReplyFailure()
  }

  /** The service withdraws the answer that is arriving; its bubble waits for the one that replaces it. */
  function discardSupersededTurn(willBeRegenerated: boolean) {
    regenerated ||= willBeRegenerated
    if (!round) return
    round.superseded = true
    const { record } = round
    if (!record) return
    chat.playback.stopPlayback()
    Object.assign(record, { text: '', clips: undefined, duration: undefined, regenerated: false })
    round.record = undefined
    round.awaited = record
    chat.textTurn.waitAgain(record)
  }

  return {
    beginAssistantTurn,
    handleTtsSentenceClip,
    handleSentenceAudio,
    endAssistantTurn,
    discardSupersededTurn,
  }
}

function extractTtsAudioUrl(message: ChatServerMessage): string {
  const { audioUrl, audio_url, url, mp3Url, mp3_url, replyAudioUrl } = message
  const found = audioUrl || audio_url || url || mp3Url || mp3_url || replyAudioUrl
  return typeof found === 'string' ? found : ''
}
