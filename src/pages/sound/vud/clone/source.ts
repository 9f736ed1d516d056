import { useObjectUrl } from '@vueuse/core'
import { getCurrentScope, onScopeDispose, proxyRefs, ref, shallowRef, watch } from 'vue'
import { pickFiles } from '@/platform/files'
import { Recording } from '@/platform/recorder'
import { onPageHide } from '@/shell/pages'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { ensurePermission, explainIfDenied } from '@/utils/app/permissions'
import { exclusive } from '@/utils/async/exclusive'
import { useTimer } from '@/utils/async/timer'
import { fileExtensionOf } from '@/utils/format/text'
import { maxAudioBytes, maxAudioSeconds, minAudioSeconds } from '../shared/audio-files'

const extensions = ['mp3', 'wav', 'mpeg', 'mp4', 'mov']
const accept = ['audio/mpeg', 'audio/wav', 'audio/x-wav', ...extensions.map(name => `.${name}`)].join()

export type Source = ReturnType<typeof createSource>

/** The audio to clone: a recording or a chosen file. */
export function createSource() {
  const scope = getCurrentScope()!
  const kind = ref<'record' | 'upload'>('record')
  const file = shallowRef<File>()
  const recording = shallowRef<Recording>()
  const seconds = ref(0)
  const level = ref(0)
  const counter = useTimer()
  const busy = ref(false)

  function clear() {
    counter.cancel()
    recording.value?.cancel()
    recording.value = file.value = undefined
    seconds.value = level.value = 0
  }
  watch(kind, clear)
  onScopeDispose(clear)

  const isWanted = () => scope.active && kind.value === 'record'

  function tick() {
    if (++seconds.value >= maxAudioSeconds) void stopRecording()
    else counter.start(1000, tick)
  }

  function fail(error: unknown) {
    clear()
    if (explainIfDenied('record', error)) return
    showToast([t('sound.recordFailed'), ...(error instanceof Error ? [error.message] : [])].join(': '))
  }

  const startRecording = exclusive(busy, async () => {
    if (!(await ensurePermission('record')) || !isWanted()) return
    clear()
    recording.value = new Recording({ bitrate: 96, onLevel: value => (level.value = value), onError: fail })
    counter.start(1000, tick)
  })

  const stopRecording = exclusive(busy, async () => {
    const stopped = recording.value
    if (!stopped) return
    if (seconds.value < minAudioSeconds) {
      clear()
      return showToast(t('sound.recordDurationMin'))
    }
    counter.cancel()
    recording.value = undefined
    const sound = await stopped
      .stop()?.()
      .catch(() => undefined)
    if (!isWanted()) return
    if (!sound) return showToast(t('sound.recordSaveFailed'))
    file.value = new File([sound], `record_${Date.now()}.mp3`, { type: sound.type })
    showToast(t('sound.recordSaved'), { icon: 'success' })
  })

  // The microphone does not stay open behind another page or app. A take that is long enough is kept.
  onPageHide(() => {
    if (seconds.value >= minAudioSeconds) void stopRecording()
    else if (recording.value) clear()
  })

  /** A refused file leaves the earlier one. */
  async function chooseFile() {
    const [chosen] = await pickFiles({ accept })
    if (!chosen || kind.value !== 'upload') return
    if (chosen.size > maxAudioBytes) showToast(t('sound.fileSizeLimit'))
    else if (!chosen.size) showToast(t('sound.fileReadFailed'))
    else if (!extensions.includes(fileExtensionOf(chosen.name))) showToast(t('sound.selectMp3OrWav'))
    else file.value = chosen
  }

  return proxyRefs({
    kind,
    file,
    recording,
    seconds,
    level,
    busy,
    clear,
    startRecording,
    stopRecording,
    chooseFile,
    url: useObjectUrl(file),
  })
}
