import { computed, proxyRefs, ref } from 'vue'
import { api } from '@/api'
import { failureText, isRefusal } from '@/api/errors'
import type { CloneDetail } from '@/api/modules/voice-studio'
import { emitAppEvent } from '@/shell/events'
import { withLoading } from '@/shell/loading'
import { useClosePage } from '@/shell/pages'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { useUnsavedWork } from '@/utils/app/unsaved-work'
import { exclusive } from '@/utils/async/exclusive'
import { useLoader } from '@/utils/async/loader'
import { usePolling } from '@/utils/async/polling'
import { sendOnce } from '@/utils/async/write'
import { renameForUpload } from '../shared/audio-files'
import { leaveQuestion } from '../shared/leave-question'
import type { Source } from './source'

function stageOf(detail?: CloneDetail) {
  const status = Number(detail?.voiceStatus)
  if (status === 7) return 'ready'
  if (status === 1) return 'saved'
  return [2, 4, 5, 6].includes(status) ? 'failed' : 'running'
}

export type Cloning = ReturnType<typeof createCloning>

/** Uploads the audio, follows the clone's status, and saves or discards the result. */
export function createCloning(slotId: string, source: Source) {
  const calls = api.soundReproduction
  const closePage = useClosePage()
  const step = ref<1 | 2 | 3>(1)
  const isConfirming = ref(false)
  const result = ref<CloneDetail>()
  const stage = computed(() => stageOf(result.value))

  // Stopping drops the response under way, so the status of an earlier clone is never shown.
  const poll = usePolling(async () => (await calls.getCloneDetail(slotId)).data, {
    interval: 3000,
    onData(detail) {
      if (detail) result.value = detail
      if (stage.value !== 'running') poll.stop()
    },
  })

  const earlier = useLoader(async () => (await calls.getCloneDetail(slotId)).data, {
    onData(detail) {
      // The page was left while the clone was under way. 0 is an empty slot, and 1 a saved voice, to be replaced.
      if (step.value > 1 || source.file || source.recording || !(Number(detail?.voiceStatus) > 1)) return
      result.value = detail!
      step.value = 3
      poll.start()
    },
  })
  void earlier.load()

  /** A save without an answer may have gone through, and a discard would then delete the saved voice. */
  let mayBeSaved = false
  const work = useUnsavedWork({
    read: () => (step.value < 3 && source.kind === 'record' && source.file?.name) || stage.value === 'ready',
    question: () => (stage.value === 'ready' ? leaveQuestion(t('sound.clonePage.unsaved')) : {}),
    discard() {
      if (stage.value === 'ready' && !mayBeSaved) calls.discardClone(slotId).catch(() => {})
    },
  })
  work.markSaved()

  const upload = useLoader(
    (file: File) => {
      const isRecorded = source.kind === 'record'
      return calls.uploadClone(
        isRecorded ? file : renameForUpload(file, file.name, 'voice'),
        slotId,
        isRecorded,
      )
    },
    {
      onData() {
        isConfirming.value = false
        showToast(t('sound.cloneStarted'), { icon: 'success', duration: 2000 })
        step.value = 3
        poll.start()
      },
      onError(error) {
        const refusal = failureText(error, '')
        if (refusal || isRefusal(error)) isConfirming.value = false
        showFailure(error, refusal || t('sound.uploadFailed'))
      },
    },
  )

  const confirm = sendOnce({
    async send() {
      await calls.confirmClone(slotId)
      return true
    },
    find: async () =>
      stageOf((await calls.getCloneDetail(slotId)).data ?? undefined) === 'saved' || undefined,
  })

  async function save() {
    mayBeSaved = true
    try {
      await withLoading(t('sound.clonePage.saving'), confirm())
    } catch (error) {
      mayBeSaved = !isRefusal(error)
      return showFailure(error, t('sound.designPage.saveFailed'))
    }
    result.value = { ...result.value, voiceStatus: 1 }
    showToast(t('sound.saveCloneSuccess'), { icon: 'success' })
    emitAppEvent('sound:refresh')
    closePage({ after: 800 })
  }

  return proxyRefs({
    step,
    isConfirming,
    result,
    stage,
    save,
    /** Keeps the audio, so that it can be uploaded again. */
    goToStep1() {
      poll.stop()
      result.value = undefined
      step.value = 1
    },
    confirmAudio() {
      if (source.file) isConfirming.value = true
      else showToast(t('sound.prepareAudioFirst'))
    },
    submitAudio: exclusive(() => withLoading(t('common.uploading'), upload.load(source.file!))),
  })
}
