import { computed, onScopeDispose, proxyRefs, ref, shallowRef } from 'vue'
import { describeError } from '@/platform/log'
import { prepareRecording, Recording, type Sound } from '@/platform/recorder'
import { vibrateShort } from '@/platform/vibration'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { ensurePermission, explainIfDenied } from '@/utils/app/permissions'
import { useTimer } from '@/utils/async/timer'

/** Sliding up further than this, in px, cancels the recording. */
const cancelDistance = 80

export interface HoldToTalkOptions {
  /** A shorter press is refused as too short. */
  minMs?: number
  /** The recording then ends as if the button were released. */
  maxMs?: number
  /** Text keys of the toasts. */
  texts: { tooShort: string; noMicrophone: string }
  /** Called at the release, when the mp3 may not be ready yet. The length is in whole seconds. */
  onRecorded(sound: Sound, seconds: number): unknown
}

export type HoldToTalkState = ReturnType<typeof useHoldToTalk>

/** Records while a button is held. Drives `HoldToTalk` and `RecordingOverlay`, and ends with its scope. */
export function useHoldToTalk({ minMs = 500, maxMs, texts, onRecorded }: HoldToTalkOptions) {
  const recording = shallowRef<Recording>()
  /** The pointer is in the cancel zone. */
  const willCancel = ref(false)
  /** Recent input levels from 0 to 1, the newest first. */
  const levels = shallowRef<readonly number[]>([])
  const limit = useTimer()
  /** Compared by identity, so that a press released during the permission request starts nothing. */
  let press: { y: number } | undefined
  let startedAt = 0
  void prepareRecording()

  async function start(y: number) {
    if (recording.value) return
    const own = (press = { y })
    if (!(await ensurePermission('record')) || press !== own) return
    startedAt = Date.now()
    levels.value = []
    try {
      recording.value = new Recording({ onLevel, onError })
      if (maxMs) limit.start(maxMs, finish)
    } catch (error) {
      onError(error)
    }
  }

  function onLevel(level: number) {
    if (!levels.value.length) vibrateShort() // tells the user that the microphone is live
    levels.value = [level, ...levels.value.slice(0, 8)]
  }

  function onError(error: unknown) {
    console.warn('[voice] recording failed', describeError(error))
    reset()
    if (explainIfDenied('record', error)) return
    // Without a connection, the recorder's own files may be missing.
    showToast(t(navigator.onLine ? texts.noMicrophone : 'common.networkError'), { icon: 'error' })
  }

  function move(y: number) {
    if (!recording.value) return
    const isAbove = press!.y - y > cancelDistance
    if (isAbove !== willCancel.value) vibrateShort()
    willCancel.value = isAbove
  }

  function release() {
    if (recording.value && !willCancel.value) finish()
    else cancel()
  }

  function finish() {
    const current = recording.value!
    const heldMs = Date.now() - startedAt
    reset()
    const isTooShort = heldMs < minMs
    const sound = isTooShort ? current.cancel() : current.stop()
    if (sound) onRecorded(sound, Math.max(1, Math.round(heldMs / 1000)))
    else showToast(t(isTooShort ? texts.tooShort : 'audio.recordFailed'))
  }

  function cancel() {
    recording.value?.cancel()
    reset()
  }
  onScopeDispose(cancel)

  function reset() {
    limit.cancel()
    press = recording.value = undefined
    willCancel.value = false
  }

  return proxyRefs({
    isRecording: computed(() => !!recording.value),
    willCancel,
    levels,
    start,
    move,
    release,
    cancel,
  })
}
