import { proxyRefs, ref } from 'vue'
import type { ChatServerMessage } from '@/features/conversation/app-chat-client'
import { useLocalFiles } from '@/utils/media/local-files'
import type { MessageList } from '../messages/message-list'
import type { TextTurn } from './text-turn'
import type { Playback } from '../messages/playback'
import type { ChatMessageRecord } from '../messages/message'
import { estimateDuration, stripMp3ContainerNoise } from './reply-audio'

/** An answer that comes in one piece; its words and its sound may stand in one of several fields. */
export interface WholeReply {
  replyText?: string
  text?: string
  response?: string
  audioUrl?: string
  replyAudioUrl?: string
  /** s */
  replyDuration?: number
}

/** One answer, from its start to its stop. */
interface Round {
  /** The bubble that fills. */
  record?: ChatMessageRecord
  /** The bubble that waits for this answer. */
  awaited?: ChatMessageRecord
  /** The service took the answer back: nothing more of it is shown or heard. */
  superseded?: boolean
}

export type ReplyTurn = ReturnType<typeof createReplyTurn>

/** The streamed answer becomes one bubble: its text grows, its sound is heard piece by piece. */
export function createReplyTurn(list: MessageList, textTurn: TextTurn, playback: Playback) {
  let round: Round | undefined
  const isAnswering = ref(false)
  /** The next answer replaces one that was withdrawn. */
  let regenerated = false
  const urlOf = useLocalFiles()

  function beginAssistantTurn() {
    textTurn.handleReplyStart()
    isAnswering.value = true
    beginRound()
  }

  /** Also for what comes after an answer has ended: no second end follows it. */
  const beginRound = (): Round => (round = { awaited: textTurn.pendingTurn })

  function recordOf(round: Round): ChatMessageRecord {
    if (round.record) return round.record
    const record = textTurn.takePendingTurn() ?? textTurn.pushReply()
    record.regenerated = regenerated
    regenerated = false
    return (round.record = record)
  }

  function handleTtsSentenceClip(text: string, message: ChatServerMessage) {
    const current = round ?? beginRound()
    if (current.superseded) return
    const record = recordOf(current)
    record.text += text
    record.duration = estimateDuration(record.text)
    const url = extractTtsAudioUrl(message)
    if (url) attachClip(record, url)
    void list.follow()
  }

  function handleSentenceAudio(frame: ArrayBuffer) {
    const current = round ?? beginRound()
    if (current.superseded) return
    const isFirst = !current.record?.clips?.length
    const sound = stripMp3ContainerNoise(new Uint8Array(frame), !isFirst)
    if (!sound.length) return
    attachClip(recordOf(current), urlOf(new Blob([sound], { type: 'audio/mpeg' })))
    void list.follow()
  }

  function attachClip(record: ChatMessageRecord, url: string) {
    record.clips = [...(record.clips ?? []), url]
    playback.enqueueAutoPlay(record, url)
  }

  /** An answer that comes in one piece, perhaps without sound or without words. */
  function showAnswer(
    record: ChatMessageRecord,
    { text, sound, duration }: { text: string; sound?: string; duration?: number | string },
  ) {
    Object.assign(record, {
      type: sound ? 'voice' : 'text',
      text,
      pending: false,
      duration: Number(duration) || estimateDuration(text),
    })
    if (sound) attachClip(record, sound)
    void list.follow()
  }

  /** False when there is nothing to show. */
  function showWholeReply(record: ChatMessageRecord, reply: WholeReply): boolean {
    const text = reply.replyText || reply.text || reply.response || ''
    const sound = reply.audioUrl || reply.replyAudioUrl
    if (!text && !sound) return false
    showAnswer(record, { text, sound, duration: reply.replyDuration })
    return true
  }

  function endAssistantTurn() {
    const awaited = round?.awaited
    round = undefined
    isAnswering.value = false
    // The bubble of a newer message still waits for its own answer.
    if (awaited && awaited === textTurn.pendingTurn) textTurn.scheduleEmptyReplyFailure()
  }

  function handleRisk(message: ChatServerMessage) {
    const { scope, action } = message
    if (scope === 'agent' && (action === 'regenerated' || action === 'superseded'))
      discardSupersededTurn(action === 'regenerated')
    else textTurn.handleRisk(message)
  }

  /** The service withdraws the answer that is arriving; its bubble waits for the one that replaces it. */
  function discardSupersededTurn(willBeRegenerated: boolean) {
    regenerated ||= willBeRegenerated
    if (!round) return
    round.superseded = true
    const { record } = round
    if (!record) return
    playback.stopPlayback()
    Object.assign(record, { text: '', clips: undefined, duration: undefined, regenerated: false })
    round.record = undefined
    round.awaited = record
    textTurn.waitAgain(record)
  }

  return proxyRefs({
    isAnswering,
    beginAssistantTurn,
    handleTtsSentenceClip,
    handleSentenceAudio,
    showAnswer,
    showWholeReply,
    endAssistantTurn,
    handleRisk,
  })
}

function extractTtsAudioUrl(message: ChatServerMessage): string {
  const { audioUrl, audio_url, url, mp3Url, mp3_url, replyAudioUrl } = message
  const found = audioUrl || audio_url || url || mp3Url || mp3_url || replyAudioUrl
  return typeof found === 'string' ? found : ''
}
