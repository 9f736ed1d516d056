import { computed, proxyRefs, ref } from 'vue'
import { api } from '@/api'
import { failureText } from '@/api/http'
import type { CloneDetail } from '@/api/modules/voice-studio'
import { emitAppEvent } from '@/shell/events'
import { withLoading } from '@/shell/loading'
import { useClosePage } from '@/shell/pages'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { exclusive } from '@/utils/async/exclusive'
import { useLoader } from '@/utils/async/loader'
import { usePolling } from '@/utils/async/polling'
import { renameForUpload } from '../shared/audio-files'
import { useLeaveGuard } from '../shared/leave-guard'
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
  const saving = ref(false)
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

  useLeaveGuard({
    isUnsaved: () => stage.value === 'ready',
    isSaving: () => saving.value,
    warning: 'sound.clonePage.unsaved',
    discard: () => void calls.discardClone(slotId).catch(() => {}),
  })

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
        if (refusal) isConfirming.value = false
        showFailure(error, refusal || t('sound.uploadFailed'))
      },
    },
  )

  const save = exclusive(saving, async () => {
    try {
      await calls.confirmClone(slotId)
    } catch (error) {
      return showFailure(error, t('sound.designPage.saveFailed'))
    }
    result.value = { ...result.value, voiceStatus: 1 }
    showToast(t('sound.saveCloneSuccess'), { icon: 'success' })
    emitAppEvent('sound:refresh')
    closePage({ after: 800 })
  })

  return proxyRefs({
    ...{ step, isConfirming, saving, result, stage, save },
    uploading: computed(() => upload.loading),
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
