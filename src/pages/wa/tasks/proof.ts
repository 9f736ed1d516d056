import { computed, getCurrentScope, proxyRefs, ref, watch, type Ref } from 'vue'
import { api } from '@/api'
import { failureText } from '@/api/http'
import type { TileTask } from '@/api/modules/wa'
import { askConfirm, type ConfirmOptions } from '@/shell/dialogs'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { chooseImageWithPermission } from '@/utils/media/choose-image'
import { ossImageUrl } from '@/utils/media/images'
import { useLocalFiles } from '@/utils/media/local-files'

export const maxProofImages = 3

/** The proof for the task whose sheet is open. A successful submission clears `task`. */
export function createProof(task: Ref<TileTask | undefined>, onSubmitted: () => void) {
  const scope = getCurrentScope()!
  const urlOf = useLocalFiles()
  const text = ref('')
  const images = ref<{ path: string; preview: string }[]>([])
  /** At most one of these runs at a time. */
  const activity = ref<'uploading' | 'confirming' | 'submitting'>()

  watch(
    task,
    opened => {
      if (!opened) return
      text.value = opened.submittedContent ?? ''
      const paths = opened.submittedImageUrls?.slice(0, maxProofImages) ?? []
      images.value = paths.map(path => ({ path, preview: ossImageUrl(path) }))
    },
    { immediate: true },
  )

  function notify(options: ConfirmOptions) {
    if (scope.active) void askConfirm({ showCancel: false, ...options })
  }

  async function addImages() {
    const freeSlots = () => maxProofImages - images.value.length
    if (activity.value || !freeSlots()) return
    const chosenFor = task.value
    const files = await chooseImageWithPermission({ count: freeSlots() })
    if (activity.value || task.value !== chosenFor) return
    activity.value = 'uploading'
    try {
      for (const file of files.slice(0, freeSlots())) {
        if (!scope.active) break
        images.value.push({ path: await api.wa.uploadTaskImage(file), preview: urlOf(file) })
      }
    } catch (error) {
      showFailure(error, t('waTask.uploadFail'))
    }
    activity.value = undefined
  }

  async function send({ id }: TileTask, content: string) {
    activity.value = 'submitting'
    try {
      await api.wa.submitTask(id, { content, imageUrls: images.value.map(({ path }) => path) })
    } catch (error) {
      return notify({ tone: 'warning', title: t('waTask.submitFail'), content: failureText(error, '') })
    }
    task.value = undefined
    onSubmitted()
    notify({ tone: 'success', title: t('waTask.submitOk') })
  }

  async function submit() {
    if (activity.value || !task.value) return
    const content = text.value.trim()
    if (!content) return notify({ tone: 'warning', title: t('waTask.needContent') })
    activity.value = 'confirming'
    const confirmed = await askConfirm({
      title: t('waTask.submitConfirmTitle'),
      content: t('waTask.submitConfirmTip'),
      confirmText: t('waTask.submit'),
    })
    if (confirmed && task.value) await send(task.value, content)
    activity.value = undefined
  }

  return proxyRefs({
    text,
    images,
    activity,
    isSending: computed(() => activity.value === 'uploading' || activity.value === 'submitting'),
    addImages,
    removeImage: (index: number) => void images.value.splice(index, 1),
    submit,
  })
}
