import { api } from '@/api'
import { failureText } from '@/api/errors'
import { readForChange } from '@/api/login'
import type { CallPrepareReply } from '@/api/modules/appChat'
import { isSilenced } from '@/platform/audio-focus'
import { createCallAudio } from '@/platform/call-audio'
import { describeError } from '@/platform/log'
import { isVoiceCallSupported, type CallAudioConfig, type CallAudioError } from '@/platform/voice-call'
import { t } from '@/texts'
import { AppChatClient, type ChatClientError } from '@/features/conversation/app-chat-client'
import { ensurePermission, explainIfDenied } from '@/utils/app/permissions'

export type VoiceCallSessionState = 'idle' | 'requesting' | 'connecting' | 'in_call' | 'ended' | 'error'

export interface CallFailure {
  code: string
  message: string
}

export interface CallHandlers {
  /** A state of the session, or one that the phone reports. */
  onState(state: string): void
  onRemaining(seconds: number): void
  onSubtitle(text: string, role: 'me' | 'assistant'): void
  onSpeaking(speaking: boolean): void
  onVolume(level: number): void
  /** The day's call time is used up. */
  onLimit(): void
  onError(failure: CallFailure): void
}

const reconnectWindow = 30_000
const reconnectDelay = 2000
const speakingHold = 400

/** The socket and audio of one call. After it has ended it does and reports nothing. */
export class VoiceCallSession {
  state: VoiceCallSessionState = 'idle'
  private readonly audio = createCallAudio()
  private client?: AppChatClient
  /** Set by the first attempt to open the microphone. */
  private capture?: Promise<void>
  private speaker = true
  private lossTimer?: ReturnType<typeof setTimeout>
  private retryTimer?: ReturnType<typeof setTimeout>
  private speakingTimer?: ReturnType<typeof setTimeout>

  constructor(
    private readonly agentId: string,
    private readonly handlers: CallHandlers,
  ) {}

  async start() {
    if (this.state !== 'idle') return
    this.setState('requesting')
    if (!isVoiceCallSupported()) return this.fail('DEVICE_UNSUPPORTED', t('home.callUnsupported'))
    const allowed = await ensurePermission('record')
    if (!allowed) return this.fail('PERMISSION_DENIED', t('call.noMicrophone'))
    await this.connect()
  }

  hangup() {
    if (this.isOver) return
    this.client?.abort()
    this.finish('ended')
  }

  setMuted(muted: boolean) {
    attempt(() => this.audio.setMuted(muted))
  }

  setSpeaker(on: boolean) {
    this.speaker = on
    attempt(() => this.audio.setSpeaker(on))
  }

  private get isOver() {
    return this.state === 'ended' || this.state === 'error'
  }

  private setState(state: VoiceCallSessionState) {
    this.state = state
    this.handlers.onState(state)
  }

  /** Each connection needs a new ticket; the audio stays open across reconnects. */
  private async connect() {
    if (this.isOver) return
    this.closeSocket()
    const isFirst = this.state === 'requesting'
    const reply = await this.prepare(isFirst)
    if (this.isOver) return
    if (typeof reply === 'string') {
      if (isFirst) this.fail('PREPARE_FAILED', reply)
      else if (/额度|上限|用完|通话时长|used up/i.test(reply)) this.endByLimit()
      else this.reconnect()
      return
    }
    if (typeof reply.remainingSeconds === 'number') this.handlers.onRemaining(reply.remainingSeconds)
    const { ticket, wsUrl, format = 'pcm', sampleRate = 16_000, frameMs = 60 } = reply
    if (isFirst) {
      const ready = await this.openAudio({ format, sampleRate, frameMs })
      if (this.isOver) return
      if (!ready) return this.fail('AUDIO_INIT_FAILED', t('call.soundFailed'))
      this.setState('connecting')
    }

    const client = new AppChatClient({
      url: () => `${wsUrl}${wsUrl.includes('?') ? '&' : '?'}ticket=${encodeURIComponent(ticket)}`,
      audioParams: { format, sample_rate: sampleRate, channels: 1 },
      autoReconnect: false,
      onStateChange: state => state === 'ready' && void this.listen(client),
      onAudioFrame: frame => client.isReady && this.play(frame),
      onStt: text => this.handlers.onSubtitle(text, 'me'),
      onTtsSentence: text => this.handlers.onSubtitle(text, 'assistant'),
      onMessage: ({ type, remaining }) => {
        if (type === 'call' && typeof remaining === 'number') this.handlers.onRemaining(remaining)
      },
      // After an error the client sends nothing more, even if its socket stays open. If it closes, that tells why.
      onError: () => this.reconnect(),
      onClose: event => this.handleClose(event),
    })
    this.client = client
    client.connect()
  }

  /** Returns the ticket or an error message. Only a new call asks for a login, not one that reconnects. */
  private async prepare(isFirst: boolean): Promise<CallPrepareReply | string> {
    const request = () => api.appChat.prepareCall(this.agentId)
    try {
      const { data, msg } = await (isFirst ? readForChange(request) : request())
      return data?.ticket && data.wsUrl ? data : msg || t('call.prepareFailed')
    } catch (error) {
      return failureText(error, t('call.connectFailed'))
    }
  }

  private async openAudio(config: Pick<CallAudioConfig, 'format' | 'sampleRate' | 'frameMs'>) {
    const { speaker } = this
    try {
      if (!(await this.audio.initialize({ ...config, channels: 1, jitterMs: 150, aec: true, speaker })))
        return false
    } catch {
      return false
    }
    attempt(() => this.audio.onVolume(level => this.isOver || this.handlers.onVolume(level)))
    attempt(() => this.audio.onState?.(state => this.isOver || this.handlers.onState(state)))
    return true
  }

  private async listen(client: AppChatClient) {
    this.stopReconnecting()
    client.startListen('realtime')
    try {
      await (this.capture ??= this.openMicrophone())
    } catch (error) {
      if (!this.isOver && explainIfDenied('record', error))
        return this.fail('PERMISSION_DENIED', t('call.noMicrophone'))
      return this.fail('AUDIO_INIT_FAILED', t('call.microphoneFailed'))
    }
    if (this.client === client && client.isReady) this.setState('in_call')
  }

  private async openMicrophone() {
    await this.audio.start(
      frame => frame.byteLength && this.client?.sendAudioFrame(frame),
      ({ code = '', message }: CallAudioError) => this.fail(code, message || t('call.microphoneLost')),
    )
  }

  private play(frame: ArrayBuffer) {
    if (!frame.byteLength) return
    if (this.capture && !isSilenced()) attempt(() => this.audio.feedPlayback(frame))
    this.handlers.onSpeaking(true)
    clearTimeout(this.speakingTimer)
    this.speakingTimer = setTimeout(() => this.handlers.onSpeaking(false), speakingHold)
  }

  private handleClose({ reason = '' }: CloseEvent | ChatClientError) {
    if (/call_limit/i.test(reason)) this.endByLimit()
    else this.reconnect()
  }

  /** Retries until connected, within one overall deadline. */
  private reconnect() {
    clearTimeout(this.retryTimer)
    this.lossTimer ??= setTimeout(() => this.fail('WS_ERROR', t('call.lost')), reconnectWindow)
    this.retryTimer = setTimeout(() => void this.connect(), reconnectDelay)
    this.setState('connecting')
  }

  private stopReconnecting() {
    clearTimeout(this.lossTimer)
    clearTimeout(this.retryTimer)
    this.lossTimer = undefined
  }

  private closeSocket() {
    clearTimeout(this.speakingTimer)
    this.client?.close()
    this.client = undefined
  }

  private finish(state: 'ended' | 'error') {
    this.state = state
    this.stopReconnecting()
    this.closeSocket()
    if (this.capture) attempt(() => this.audio.stop())
  }

  private endByLimit() {
    this.finish('ended')
    this.handlers.onLimit()
  }

  private fail(code: string, message: string) {
    if (this.isOver) return
    this.finish('error')
    this.handlers.onError({ code, message })
  }
}

/** A failing audio plugin call must not end the call. */
function attempt(action: () => void) {
  try {
    action()
  } catch (error) {
    console.warn('[call] audio plugin call failed', describeError(error))
  }
}
