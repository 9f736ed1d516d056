import { getCurrentScope, proxyRefs, ref, watch, type Ref } from 'vue'
import { api } from '@/api'
import type { Id } from '@/api/call'
import { failureText, isOutcomeUnknown, isSettled } from '@/api/errors'
import type { TaskSubmission, TileTask } from '@/api/modules/wa'
import { askConfirm, type ConfirmOptions } from '@/shell/dialogs'
import { withLoading } from '@/shell/loading'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { useUnsavedWork } from '@/utils/app/unsaved-work'
import { sendOnce } from '@/utils/async/write'
import { chooseImageWithPermission } from '@/utils/media/choose-image'
import { ossImageUrl } from '@/utils/media/images'
import { useLocalFiles } from '@/utils/media/local-files'

export const maxProofImages = 3

const toImages = (paths: string[]) => paths.map(path => ({ path, preview: ossImageUrl(path) }))

/** The proof for the task whose sheet is open. It is kept while the sheet is closed, until it has been submitted. */
export function createProof(task: Ref<TileTask | undefined>, onSubmitted: () => void) {
  const scope = getCurrentScope()!
  const urlOf = useLocalFiles()
  const taskId = ref<Id>()
  const text = ref('')
  const images = ref<{ path: string; preview: string }[]>([])

  const work = useUnsavedWork({
    read: () => ({ taskId: taskId.value, text: text.value, paths: images.value.map(({ path }) => path) }),
    restore(proof) {
      if (proof.taskId !== taskId.value) return
      text.value = proof.text
      images.value = toImages(proof.paths)
    },
  })

  watch(
    task,
    opened => {
      if (!opened || opened.id === taskId.value) return
      taskId.value = opened.id
      text.value = opened.submittedContent ?? ''
      images.value = toImages(opened.submittedImageUrls?.slice(0, maxProofImages) ?? [])
      work.markSaved()
    },
    { immediate: true },
  )

  /** Once submitted, a task waits for its review. */
  const submitTask = sendOnce({
    async send(id: Id, proof: TaskSubmission) {
      await api.wa.submitTask(id, proof)
      return true
    },
    find: async id => (await api.wa.getTaskDetail(id)).data?.submissionStatus === 'PENDING' || undefined,
  })

  function notify(options: ConfirmOptions) {
    if (scope.active) void askConfirm({ showCancel: false, ...options })
  }

  async function upload(files: File[]) {
    for (const file of files)
      images.value.push({ path: await api.wa.uploadTaskImage(file), preview: urlOf(file) })
  }

  async function addImages() {
    const freeSlots = maxProofImages - images.value.length
    const files = await chooseImageWithPermission({ count: freeSlots })
    try {
      await withLoading(t('waTask.uploading'), upload(files.slice(0, freeSlots)))
    } catch (error) {
      showFailure(error, t('waTask.uploadFail'))
    }
  }

  async function submit() {
    const content = text.value.trim()
    if (!content) return notify({ tone: 'warning', title: t('waTask.needContent') })
    const confirmed = await askConfirm({
      title: t('waTask.submitConfirmTitle'),
      content: t('waTask.submitConfirmTip'),
      confirmText: t('waTask.submit'),
    })
    if (!confirmed) return
    const imageUrls = images.value.map(({ path }) => path)
    try {
      await withLoading(t('waTask.submitting'), submitTask(taskId.value!, { content, imageUrls }))
    } catch (error) {
      if (isSettled(error)) return
      const title = t(isOutcomeUnknown(error) ? 'common.tips' : 'waTask.submitFail')
      return notify({ tone: 'warning', title, content: failureText(error, '') })
    }
    task.value = taskId.value = undefined
    work.markSaved()
    onSubmitted()
    notify({ tone: 'success', title: t('waTask.submitOk') })
  }

  return proxyRefs({
    text,
    images,
    addImages,
    removeImage: (index: number) => void images.value.splice(index, 1),
    submit,
  })
}
