import { proxyRefs, ref } from 'vue'
import type { WholeReply } from '@/api/modules/appChat'
import type { ChatServerMessage } from '@/features/conversation/app-chat-client'
import { estimateDuration } from '@/features/voice/duration'
import { useLocalFiles } from '@/utils/media/local-files'
import type { Playback } from '../messages/playback'
import { latestUserMessage, type ChatMessageRecord, type Id, type MessageList } from '../messages/message'
import type { PendingReply } from './pending-reply'
import { stripMp3ContainerNoise } from './reply-audio'

interface Answer {
  text: string
  /** An audio URL. */
  sound?: string
  /** s */
  duration?: number | string
  /** Of a reply from the history. */
  audioIds?: Id[]
}

/** One streamed reply, from start to stop. */
interface Round {
  /** The bubble that is being filled. */
  record?: ChatMessageRecord
  /** The bubble that was pending when the reply started. */
  awaited?: ChatMessageRecord
  /** The service withdrew the reply: the rest of it is dropped. */
  superseded?: boolean
}

export type ReplyTurn = ReturnType<typeof createReplyTurn>

/** Streams a reply into one bubble and plays its audio clip by clip. */
export function createReplyTurn(list: MessageList, pendingReply: PendingReply, playback: Playback) {
  let round: Round | undefined
  const isAnswering = ref(false)
  /** The next reply replaces a withdrawn one. */
  let regenerated = false
  const urlOf = useLocalFiles()

  function beginAssistantTurn() {
    pendingReply.cancelFailure()
    isAnswering.value = true
    beginRound()
  }

  /** Also used for frames after a stop, which no second stop follows. */
  const beginRound = (): Round => (round = { awaited: pendingReply.bubble })

  function recordOf(round: Round): ChatMessageRecord {
    if (round.record) return round.record
    const record = pendingReply.take() ?? pendingReply.pushReply()
    Object.assign(record, { regenerated, isInterrupted: false })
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

  /** Shows a complete reply; its text or audio may be missing. */
  function showAnswer(record: ChatMessageRecord, { text, sound, duration, audioIds }: Answer) {
    Object.assign(record, {
      type: sound || audioIds?.length ? 'voice' : 'text',
      text,
      pending: false,
      isError: false,
      isInterrupted: false,
      duration: Number(duration) || estimateDuration(text),
      clips: undefined,
      audioIds,
    })
    if (sound) attachClip(record, sound)
    void list.follow()
  }

  /** Returns false when the reply has neither text nor audio. */
  function showWholeReply(record: ChatMessageRecord, reply: WholeReply & Pick<Answer, 'audioIds'>): boolean {
    const text = reply.replyText || reply.text || reply.response || ''
    const sound = reply.audioUrl || reply.replyAudioUrl
    if (!text && !sound && !reply.audioIds?.length) return false
    showAnswer(record, { text, sound, duration: reply.replyDuration, audioIds: reply.audioIds })
    return true
  }

  function endAssistantTurn() {
    const awaited = round?.awaited
    round = undefined
    isAnswering.value = false
    // The pending bubble of a newer message is left alone.
    if (awaited && awaited === pendingReply.bubble) pendingReply.failSoon()
  }

  /** The connection was lost, so what is missing of the replies can only come from the history. */
  function interrupt() {
    if (isAnswering.value && round?.record) round.record.isInterrupted = true
    if (pendingReply.bubble) pendingReply.bubble.isInterrupted = true
    round = undefined
    isAnswering.value = false
  }

  function handleRisk({ scope, action }: ChatServerMessage) {
    if (scope === 'user' && action === 'undelivered') {
      const message = latestUserMessage(list.messages)
      if (message) message.undelivered = true
    }
    if (scope !== 'agent') return
    if (action === 'failed') pendingReply.block()
    if (action === 'regenerated' || action === 'superseded') discardSupersededTurn(action === 'regenerated')
  }

  /** Empties the bubble of a withdrawn reply and makes it pending again. */
  function discardSupersededTurn(willBeRegenerated: boolean) {
    regenerated ||= willBeRegenerated
    if (!round) return
    round.superseded = true
    const { record } = round
    if (!record) return
    playback.stopPlayback()
    Object.assign(record, { clips: undefined, duration: undefined, regenerated: false })
    round.record = undefined
    round.awaited = record
    pendingReply.waitAgain(record)
  }

  return proxyRefs({
    isAnswering,
    beginAssistantTurn,
    handleTtsSentenceClip,
    handleSentenceAudio,
    showAnswer,
    showWholeReply,
    endAssistantTurn,
    interrupt,
    handleRisk,
  })
}

function extractTtsAudioUrl(message: ChatServerMessage): string {
  const { audioUrl, audio_url, url, mp3Url, mp3_url, replyAudioUrl } = message
  const found = audioUrl || audio_url || url || mp3Url || mp3_url || replyAudioUrl
  return typeof found === 'string' ? found : ''
}
