import { computed, proxyRefs, ref } from 'vue'
import { api } from '@/api'
import { withLoading } from '@/shell/loading'
import { useClosePage } from '@/shell/pages'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { exclusive } from '@/utils/async/exclusive'
import { useLoader } from '@/utils/async/loader'
import { useLeaveGuard } from '../shared/leave-guard'
import { streamUrl } from '../shared/urls'

/** Generates versions of a voice from a description, and saves the latest into a slot. */
export function createDesign(slotId: string) {
  const closePage = useClosePage()
  const prompt = ref('')
  const previewText = ref(t('sound.designPage.defaultPreviewText'))
  const version = ref(0)
  const isConfirming = ref(false)
  const saving = ref(false)
  const isSaved = ref(false)

  useLeaveGuard({
    isUnsaved: () => version.value > 0 && !isSaved.value,
    isSaving: () => saving.value,
    warning: 'sound.designPage.unsavedDescription',
  })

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

  const generate = exclusive(async () => {
    if (!prompt.value.trim()) return showToast(t('sound.designPage.enterDescription'))
    if (!previewText.value.trim()) return showToast(t('sound.designPage.enterPreviewText'))
    await withLoading(t('sound.designPage.generating'), preview.load())
  })

  const save = exclusive(saving, async () => {
    const voiceId = preview.data?.voiceId
    if (!voiceId) return showToast(t('sound.designPage.generateFirst'))
    try {
      await api.soundReproduction.confirmVoiceDesign({ id: slotId, voiceId })
    } catch (error) {
      return showFailure(error, t('sound.designPage.saveFailed'))
    }
    isSaved.value = true
    isConfirming.value = false
    showToast(t('sound.designPage.saveSuccess'), { icon: 'success' })
    closePage({ after: 1200 })
  })

  return proxyRefs({
    ...{ prompt, previewText, version, isConfirming, saving, isSaved, generate, save },
    generating: computed(() => preview.loading),
    audioUrl: computed(() => (isSaved.value ? '' : streamUrl(preview.data?.previewUrl))),
    openSaveConfirm() {
      if (version.value) isConfirming.value = true
      else showToast(t('sound.designPage.generateFirst'))
    },
  })
}
