/*
 * Runs a dialog around a single voiceprint record. `open` fills the record and loads the samples
 * to choose from, `selectSample` copies one into it, and `submit` checks, saves, closes and calls
 * `onSaved`. `useUnsavedWork` reads and restores the same record through the callbacks given here,
 * and `show` replaces it with listed data and marks it as saved.
 */
import { proxyRefs, ref, watch } from 'vue'
import { api } from '@/api'
import { isRefusal } from '@/api/errors'
import type { ListedVoiceprint, VoiceprintRecord, VoiceSample } from '@/api/modules/voiceprint'
import { withLoading } from '@/shell/loading'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { showFailure, succeeds } from '@/utils/app/failure'
import { useUnsavedWork } from '@/utils/app/unsaved-work'
import { useLoader } from '@/utils/async/loader'
import { createOnce } from '@/utils/async/write'
import type { Audition } from './audition'

export type VoiceprintForm = ReturnType<typeof useVoiceprintForm>

/** Adds a voiceprint or edits one. */
export function useVoiceprintForm(agentId: string, audition: Audition, onSaved: () => void) {
  // Gives each field a value, even without a list entry, and takes the content from `content` when
  // `audioContent` has none.
  const toRecord = (listed?: ListedVoiceprint): VoiceprintRecord => ({
    id: listed?.id ?? '',
    agentId,
    audioId: listed?.audioId ?? '',
    audioContent: listed?.audioContent || listed?.content || '',
    sourceName: listed?.sourceName ?? '',
    introduce: listed?.introduce ?? '',
    createDate: listed?.createDate ?? '',
  })

  const fetchList = async () => (await api.voiceprint.getVoicePrintList(agentId)).data

  const isOpen = ref(false)
  const isEdit = ref(false)
  const record = ref(toRecord())
  const samples = useLoader(async () => (await api.voiceprint.getChatHistory(agentId)).data, {
    onError: error => isRefusal(error) && showFailure(error, t('voiceprint.getHistoryFailed')),
  })

  const work = useUnsavedWork({
    read: () => (isOpen.value ? record.value : undefined),
    // Edits return only to the voiceprint they were made on.
    restore: edited => edited.id === record.value.id && (record.value = edited),
    latest: {
      fetch: async () => (await fetchList()).find(({ id }) => id === record.value.id) ?? record.value,
      show,
    },
  })
  const create = createOnce({
    send: api.voiceprint.createVoicePrint,
    list: fetchList,
    // Names are compared trimmed, so "Voice 1 " matches a listed "Voice 1".
    isAlike: (listed, { sourceName }) => listed.sourceName?.trim() === sourceName.trim(),
  })

  function show(listed?: ListedVoiceprint) {
    record.value = toRecord(listed)
    work.markSaved()
  }

  function open(listed?: ListedVoiceprint) {
    isEdit.value = !!listed
    // Set before `show`, because `read` yields the record only while the dialog is open.
    isOpen.value = true
    show(listed)
    samples.data = []
    void samples.load()
  }

  // Watching the flag covers each way of closing, also the view setting `isOpen` itself.
  watch(isOpen, opened => {
    if (opened) return
    audition.stop()
    samples.cancel()
  })

  function selectSample({ audioId, content }: VoiceSample) {
    Object.assign(record.value, { audioId, audioContent: content })
  }

  async function send() {
    // The record is read after this wait, so what `work.update` puts into it is sent along. If the
    // update fails, nothing is sent.
    if (isEdit.value) await work.update()
    await (isEdit.value ? api.voiceprint.updateVoicePrint : create)(record.value)
  }

  async function submit() {
    if (!record.value.sourceName.trim()) return showToast(t('voiceprint.inputName'))
    if (!record.value.audioId) return showToast(t('voiceprint.selectVector'))
    const saving = withLoading(t('common.saving'), send())
    // After a failure the dialog stays open with its record, so the user can submit again.
    if (!(await succeeds(saving, t(isEdit.value ? 'voiceprint.editFailed' : 'voiceprint.addFailed')))) return
    showToast(t(isEdit.value ? 'voiceprint.editSuccess' : 'voiceprint.addSuccess'), { icon: 'success' })
    isOpen.value = false
    onSaved()
  }

  return proxyRefs({ isOpen, isEdit, record, samples, open, selectSample, submit })
}
