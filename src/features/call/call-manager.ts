import { reactive, watch } from 'vue'
import { isSilenced } from '@/platform/audio-focus'
import { setCallActivity } from '@/platform/audio-player'
import { emitAppEvent, onAppEvent } from '@/shell/events'
import { topPage } from '@/shell/pages'
import { callRoute } from '@/shell/routes'
import { showToast } from '@/shell/toast'
import { userStore } from '@/store/user'
import { t } from '@/texts'
import { currentCall, isCalling, type Call, type CallPhase } from './current-call'
import { VoiceCallSession, type CallHandlers } from './voice-call-session'

let session: VoiceCallSession | undefined
let clock: ReturnType<typeof setInterval> | undefined

function setPhase(call: Call, phase: CallPhase) {
  call.phase = phase
  clearInterval(clock)
  if (phase === 'in_call') clock = setInterval(tick, 1000, call)
  else call.speaking = false
  if (topPage()?.route === callRoute) return
  // Elsewhere, a toast reports how the call ended.
  if (phase === 'exhausted') showToast(t('call.usedUp'), { duration: 2600 })
  else if (phase === 'ended' && call.errorText) showToast(call.errorText)
  else return
  currentCall.value = undefined
}

function tick(call: Call) {
  call.elapsedSec++
  if (call.remainingSec > 0) call.remainingSec--
}

/** While the user records something else, the doll does not hear it. */
const applyMute = () => session?.setMuted(!!currentCall.value?.muted || isSilenced())

const createHandlers = (call: Call): CallHandlers => ({
  onState(state) {
    if (state === 'in_call' || state === 'reconnecting') setPhase(call, state)
    else if (state === 'connecting') setPhase(call, call.elapsedSec ? 'reconnecting' : 'calling')
    else if (state === 'ended') callManager.hangup() // ended by the phone
  },
  onRemaining: seconds => void (call.remainingSec = seconds),
  onSubtitle(text, role) {
    if (!text) return
    Object.assign(call, { subtitle: text, subtitleRole: role })
    emitAppEvent('call:subtitle', { agentId: call.agent.id, text, role })
  },
  onSpeaking: speaking => void (call.speaking = speaking),
  onVolume: level => void (call.volume = level),
  onLimit() {
    call.remainingSec = 0
    setPhase(call, 'exhausted')
  },
  onError({ message }) {
    call.errorText = message
    setPhase(call, 'ended')
  },
})

/** Manages the app's single call, which survives navigation. */
export const callManager = {
  get active() {
    return isCalling()
  },
  /** Does nothing while a call is active. */
  start(agent: Call['agent']) {
    if (this.active) return
    const call: Call = reactive({
      phase: 'calling',
      agent,
      elapsedSec: 0,
      remainingSec: -1,
      muted: false,
      speaker: true,
      subtitle: '',
      subtitleRole: 'assistant',
      speaking: false,
      volume: 0,
      errorText: '',
    })
    currentCall.value = call
    session = new VoiceCallSession(agent.id, createHandlers(call))
    void session.start()
  },
  hangup() {
    session?.hangup()
    if (isCalling()) setPhase(currentCall.value!, 'ended')
  },
  /** Hangs up if needed and removes the call. */
  clear() {
    this.hangup()
    currentCall.value = undefined
  },
  toggleMute() {
    const call = currentCall.value
    if (call) call.muted = !call.muted
    applyMute()
  },
  toggleSpeaker() {
    const call = currentCall.value
    if (call) session?.setSpeaker((call.speaker = !call.speaker))
  },
  /** For a call that was started without an avatar. */
  updateAgentAvatar(agentId: string, avatar?: string) {
    const agent = currentCall.value?.agent
    if (avatar && agent?.id === agentId) agent.avatar = avatar
  },
}

setCallActivity(isCalling)
watch(isSilenced, applyMute, { flush: 'sync' })
// Otherwise the microphone would stay open after logout.
watch(userStore.isLoggedIn, isLoggedIn => isLoggedIn || callManager.clear(), { flush: 'sync' })
onAppEvent('USAGE_MINOR_LIMIT', () => {
  if (!isCalling()) return
  currentCall.value!.errorText = t('usage.limit.callEnded')
  callManager.hangup()
})
