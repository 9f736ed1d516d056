import { computed, inject, provide, proxyRefs, reactive, ref, watch, type InjectionKey } from 'vue'
import { api } from '@/api'
import type { CloneDetail } from '@/api/modules/voice-studio'
import { withLoading } from '@/shell/loading'
import { onPageStale, useClosePage } from '@/shell/pages'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { showFailure, succeeds } from '@/utils/app/failure'
import { useUnsavedWork } from '@/utils/app/unsaved-work'
import { useLoader } from '@/utils/async/loader'
import { createOnce } from '@/utils/async/write'
import { usePositiveNumber } from '../shared/loaders'
import { streamUrl } from '../shared/urls'
import { buildPayload, emptyForm, emptyRow, readSavedMix, toOptions } from './form'

/** An empty `mixId` makes a new mix. */
function createMixer(mixId: string, name: string) {
  const calls = api.soundReproduction
  const closePage = useClosePage()
  const form = reactive(emptyForm(name))
  const audioUrl = ref('')
  const isConfirming = ref(false)
  const isSaved = ref(false)

  const fetchMix = async () => (await calls.getCloneDetail(mixId)).data
  const voices = useLoader(
    async () => {
      const options = toOptions((await calls.getMixVoices()).data)
      const saved = mixId ? await fetchMix() : null
      return { options, saved }
    },
    { onData: ({ saved }) => mixId && show(saved) },
  )
  const work = useUnsavedWork({
    read: () => form,
    restore: edited => Object.assign(form, edited),
    latest: mixId ? { fetch: fetchMix, show } : undefined,
  })
  if (!mixId) work.markSaved()

  function show(saved: CloneDetail | null) {
    if (saved) Object.assign(form, readSavedMix(saved, options.value, name))
    work.markSaved()
  }

  const limit = usePositiveNumber(calls.getMixLimit, most => mixId || form.rows.splice(Math.max(1, most)))
  void Promise.all([voices.load(), limit.load()])
  onPageStale(limit.load)

  const options = computed(() => voices.data?.options ?? [])
  const maxVoices = computed(() => limit.data ?? 2)
  const payload = computed(() => buildPayload(mixId, form, options.value))

  /** The key of the text that says what is missing for a preview. */
  const missingVoice = computed(() => {
    if (form.mode === 'single') return form.singleVoice ? '' : 'sound.mixPage.selectVoiceFirst'
    return form.rows.some(row => row.voiceId) ? '' : 'sound.mixPage.oneValidVoice'
  })
  const missingForSave = computed(() => (form.name.trim() ? missingVoice.value : 'sound.mixPage.enterName'))

  const preview = useLoader(
    async () => {
      const previewText = t('sound.mixPage.defaultPreviewText')
      const url = streamUrl((await calls.mixPreview({ ...payload.value, previewText })).data?.previewUrl)
      if (!url) throw new Error('The response has no preview')
      return url
    },
    {
      onData: url => (audioUrl.value = url),
      onError: error => showFailure(error, t('sound.mixPage.synthesizeFailed')),
    },
  )

  function dropPreview() {
    preview.cancel()
    audioUrl.value = ''
  }
  watch(() => JSON.stringify({ ...payload.value, name: '' }), dropPreview)

  async function generate() {
    if (missingVoice.value) return showToast(t(missingVoice.value))
    dropPreview()
    await withLoading(t('sound.mixPage.synthesizing'), preview.load())
  }

  const addMix = createOnce({
    send: calls.saveMix,
    list: async () => (await calls.getUserVoice({ page: 1, limit: 1000 })).data.list,
    isAlike: (voice, { name }) => voice.name === name,
  })

  async function send() {
    if (mixId) await work.update()
    await (mixId ? calls.saveMix : addMix)(payload.value)
  }

  async function save() {
    const saving = withLoading(t('sound.mixPage.saving'), send())
    if (!(await succeeds(saving, t('sound.mixPage.saveFailed')))) return
    isSaved.value = true
    isConfirming.value = false
    work.markSaved()
    dropPreview()
    showToast(t('sound.mixPage.saveSuccess'), { icon: 'success' })
    closePage({ after: 1200 })
  }

  return proxyRefs({
    form,
    voices,
    options,
    maxVoices,
    audioUrl,
    isConfirming,
    isSaved,
    generate,
    save,
    generating: computed(() => preview.loading),
    canSave: computed(() => !missingForSave.value),
    optionOf: (value: string) => options.value.find(option => option.value === value),
    addRow() {
      if (form.rows.length < maxVoices.value) form.rows.push(emptyRow())
      else showToast(t('sound.mixPage.maxVoices', { count: maxVoices.value }))
    },
    removeRow: (index: number) => void (form.rows.length > 1 && form.rows.splice(index, 1)),
    openSaveConfirm() {
      if (missingForSave.value) showToast(t(missingForSave.value))
      else isConfirming.value = true
    },
  })
}

const key: InjectionKey<ReturnType<typeof createMixer>> = Symbol('mixer')

export function provideMixer(mixId: string, name: string) {
  const mixer = createMixer(mixId, name)
  provide(key, mixer)
  return mixer
}

export const useMixer = () => inject(key)!
