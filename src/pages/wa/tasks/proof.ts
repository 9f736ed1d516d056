/*
 * Manages the text and images that a user hands in as proof of a task. Opening a task puts its
 * entry from the map of proofs into the shared proof ref; the fields, the upload and the removal
 * of images all change that ref, and submitting sends it. After a success the entry is dropped,
 * the sheet's task is cleared and the caller is told, in that order.
 */
import { computed, getCurrentScope, proxyRefs, ref, watch, type Ref } from 'vue'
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

interface Proof {
  text: string
  paths: string[]
  /** The text and the paths that the task already has, as JSON. */
  submitted: string
}

/**
 * The slice also copies the list, so adding or removing images here leaves the task's own array
 * alone.
 */
function submittedProof({ submittedContent, submittedImageUrls }: Partial<TileTask>): Proof {
  const text = submittedContent ?? ''
  const paths = submittedImageUrls?.slice(0, maxProofImages) ?? []
  return { text, paths, submitted: JSON.stringify([text, paths]) }
}
/**
 * Compares content, not history: text that is typed and then removed again counts as unedited,
 * while a different order of images counts as edited.
 */
const isEdited = ({ text, paths, submitted }: Proof) => JSON.stringify([text, paths]) !== submitted

/** The proof for the task whose sheet is open. What the user enters is kept for each task until it has been submitted. */
export function createProof(task: Ref<TileTask | undefined>, onSubmitted: () => void) {
  // Taken during setup, which must run inside an effect scope; after an await, getCurrentScope
  // would no longer return it.
  const scope = getCurrentScope()!
  const urlOf = useLocalFiles()
  const previews = new Map<string, string>()
  const proofs = new Map<Id, Proof>()
  // An empty proof stands in until a task is opened, so the fields can read proof.value without a
  // check.
  const proof = ref(submittedProof({}))

  useUnsavedWork({
    read: () => [...proofs].filter(([, proof]) => isEdited(proof)),
    restore: edited => edited.forEach(([id, proof]) => proofs.set(id, proof)),
  }).markSaved()

  watch(
    task,
    opened => {
      if (!opened) return
      const kept = proofs.get(opened.id)
      // An unedited entry is rebuilt from the task, so that newer submitted content shows; only
      // edits outlive a reopening.
      proof.value = kept && isEdited(kept) ? kept : submittedProof(opened)
      // The map and the ref hold the same object, so later edits reach the map without being
      // written back.
      proofs.set(opened.id, proof.value)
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
    // An answer may arrive after the scope has been stopped; then no dialog opens.
    if (scope.active) void askConfirm({ showCancel: false, ...options })
  }

  async function upload(files: File[]) {
    // One at a time, so the paths keep the order of choice, and images uploaded before a failure
    // stay in the proof.
    for (const file of files) {
      const path = await api.wa.uploadTaskImage(file)
      previews.set(path, urlOf(file))
      proof.value.paths.push(path)
    }
  }

  async function addImages() {
    const freeSlots = maxProofImages - proof.value.paths.length
    const files = await chooseImageWithPermission({ count: freeSlots })
    try {
      // Cut again in case the picker returns more files than asked: with one image present, at
      // most two are uploaded.
      await withLoading(t('waTask.uploading'), upload(files.slice(0, freeSlots)))
    } catch (error) {
      showFailure(error, t('waTask.uploadFail'))
    }
  }

  async function submit() {
    const { id } = task.value!
    const content = proof.value.text.trim()
    // Images alone are not enough, and spaces count as no text.
    if (!content) return notify({ tone: 'warning', title: t('waTask.needContent') })
    const confirmed = await askConfirm({
      title: t('waTask.submitConfirmTitle'),
      content: t('waTask.submitConfirmTip'),
      confirmText: t('waTask.submit'),
    })
    if (!confirmed) return
    try {
      await withLoading(t('waTask.submitting'), submitTask(id, { content, imageUrls: proof.value.paths }))
    } catch (error) {
      if (isSettled(error)) return
      // When it is unknown whether the submission arrived, the title is neutral and does not claim
      // a failure. The entry stays in the map, so the user's input is kept.
      const title = t(isOutcomeUnknown(error) ? 'common.tips' : 'waTask.submitFail')
      return notify({ tone: 'warning', title, content: failureText(error, '') })
    }
    proofs.delete(id)
    task.value = undefined
    onSubmitted()
    notify({ tone: 'success', title: t('waTask.submitOk') })
  }

  return proxyRefs({
    text: computed({ get: () => proof.value.text, set: text => (proof.value.text = text) }),
    images: computed(() =>
      proof.value.paths.map(path => ({ path, preview: previews.get(path) ?? ossImageUrl(path) })),
    ),
    addImages,
    removeImage: (index: number) => void proof.value.paths.splice(index, 1),
    submit,
  })
}
