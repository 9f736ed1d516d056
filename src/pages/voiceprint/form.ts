import { proxyRefs, ref, watch } from 'vue'
import { api } from '@/api'
import { isRefusal } from '@/api/http'
import type { ListedVoiceprint, VoiceprintRecord, VoiceSample } from '@/api/modules/voiceprint'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { exclusive } from '@/utils/async/exclusive'
import { useLoader } from '@/utils/async/loader'
import type { Audition } from './audition'

export type VoiceprintForm = ReturnType<typeof useVoiceprintForm>

/** Adds a voiceprint or edits one. */
export function useVoiceprintForm(agentId: string, audition: Audition, onSaved: () => void) {
  const toRecord = (listed?: ListedVoiceprint): VoiceprintRecord => ({
    id: listed?.id ?? '',
    agentId,
    audioId: listed?.audioId ?? '',
    audioContent: listed?.audioContent || listed?.content || '',
    sourceName: listed?.sourceName ?? '',
    introduce: listed?.introduce ?? '',
    createDate: listed?.createDate ?? '',
  })

  const isOpen = ref(false)
  const isEdit = ref(false)
  const submitting = ref(false)
  const record = ref(toRecord())
  const samples = useLoader(async () => (await api.voiceprint.getChatHistory(agentId)).data, {
    onError: error => isRefusal(error) && showFailure(error, t('voiceprint.getHistoryFailed')),
  })

  function open(listed?: ListedVoiceprint) {
    isEdit.value = !!listed
    record.value = toRecord(listed)
    isOpen.value = true
    samples.data = []
    void samples.load()
  }

  watch(isOpen, opened => {
    if (opened) return
    audition.stop()
    samples.cancel()
  })

  function selectSample({ audioId, content }: VoiceSample) {
    Object.assign(record.value, { audioId, audioContent: content })
  }

  const submit = exclusive(submitting, async () => {
    if (!record.value.sourceName.trim()) return showToast(t('voiceprint.inputName'))
    if (!record.value.audioId) return showToast(t('voiceprint.selectVector'))
    try {
      await (isEdit.value ? api.voiceprint.updateVoicePrint : api.voiceprint.createVoicePrint)(record.value)
      showToast(t(isEdit.value ? 'voiceprint.editSuccess' : 'voiceprint.addSuccess'), { icon: 'success' })
      isOpen.value = false
      onSaved()
    } catch (error) {
      showFailure(error, t(isEdit.value ? 'voiceprint.editFailed' : 'voiceprint.addFailed'))
    }
  })

  return proxyRefs({ isOpen, isEdit, submitting, record, samples, open, selectSample, submit })
}
