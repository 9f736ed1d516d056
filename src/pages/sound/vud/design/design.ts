import { computed, proxyRefs, ref } from 'vue'
import { api } from '@/api'
import { emitAppEvent } from '@/shell/events'
import { withLoading } from '@/shell/loading'
import { useClosePage } from '@/shell/pages'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { showFailure, succeeds } from '@/utils/app/failure'
import { useUnsavedWork } from '@/utils/app/unsaved-work'
import { useLoader } from '@/utils/async/loader'
import { createOnce } from '@/utils/async/write'
import { leaveQuestion } from '../shared/leave-question'
import { streamUrl } from '../shared/urls'

/** Generates versions of a voice from a description, and saves the latest into a slot. */
export function createDesign(slotId: string) {
  const closePage = useClosePage()
  const prompt = ref('')
  const previewText = ref(t('sound.designPage.defaultPreviewText'))
  const version = ref(0)
  const isConfirming = ref(false)
  const isSaved = ref(false)

  const preview = useLoader(
    async () => {
      const texts = { prompt: prompt.value.trim(), previewText: previewText.value.trim() }
      const { data } = await api.soundReproduction.voiceDesign(texts)
      if (!data) throw new Error('The response has no voice')
      return data
    },
    {
      onData() {
        version.value++
        showToast(t('sound.designPage.generated'))
      },
      onError: error => showFailure(error, t('sound.designPage.generateFailed')),
    },
  )

  const work = useUnsavedWork({
    read: () => ({
      texts: { prompt: prompt.value, previewText: previewText.value },
      version: version.value,
      voice: preview.data,
    }),
    restore(design) {
      prompt.value = design.texts.prompt
      previewText.value = design.texts.previewText
      version.value = design.version
      preview.data = design.voice
    },
    question: () => (version.value ? leaveQuestion(t('sound.designPage.unsavedDescription')) : {}),
  })
  work.markSaved()

  async function generate() {
    if (!prompt.value.trim()) return showToast(t('sound.designPage.enterDescription'))
    if (!previewText.value.trim()) return showToast(t('sound.designPage.enterPreviewText'))
    await withLoading(t('sound.designPage.generating'), preview.load())
  }

  const confirm = createOnce({
    send: api.soundReproduction.confirmVoiceDesign,
    // Each save uses one of the slot's attempts, so their number tells one save from the next.
    async list() {
      const { data } = await api.soundReproduction.getUserVoice({ page: 1, limit: 1000 })
      return data.list.filter(({ id }) => String(id) === slotId).map(slot => ({ id: slot.availableCnt ?? 0 }))
    },
  })

  async function save() {
    const voiceId = preview.data?.voiceId
    if (!voiceId) return showToast(t('sound.designPage.generateFirst'))
    const saving = withLoading(t('sound.designPage.saving'), confirm({ id: slotId, voiceId }))
    if (!(await succeeds(saving, t('sound.designPage.saveFailed')))) return
    isSaved.value = true
    isConfirming.value = false
    work.markSaved()
    showToast(t('sound.designPage.saveSuccess'), { icon: 'success' })
    emitAppEvent('sound:refresh')
    closePage({ after: 1200 })
  }

  return proxyRefs({
    prompt,
    previewText,
    version,
    isConfirming,
    isSaved,
    generate,
    save,
    audioUrl: computed(() => (isSaved.value ? '' : streamUrl(preview.data?.previewUrl))),
    openSaveConfirm() {
      if (version.value) isConfirming.value = true
      else showToast(t('sound.designPage.generateFirst'))
    },
  })
}
