/*
 * Carries a form through checking, sending and resetting, next to a list of what the user has sent
 * before. The caller supplies the form and its conversions, so different kinds of entry can share
 * this flow. The list is loaded at once and again after each success, and the form is emptied only
 * then.
 */
import { proxyRefs, type Ref } from 'vue'
import type { Envelope } from '@/api/errors'
import type { EntrySubmissionRecord } from '@/api/modules/catalogue'
import { withLoading } from '@/shell/loading'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { succeeds } from '@/utils/app/failure'
import { useUnsavedWork } from '@/utils/app/unsaved-work'
import { useLoader } from '@/utils/async/loader'
import { createOnce } from '@/utils/async/write'

export const maxImages = 6

interface SubmissionOptions<Form, Sent> {
  form: Ref<Form>
  emptyForm: () => Form
  fetchMine: () => Promise<Envelope<EntrySubmissionRecord[]>>
  /** The text that says what the form lacks, if it does. */
  problem: () => string | undefined
  toSubmission: () => Sent
  send: (submission: Sent) => Promise<unknown>
}

/** Sends a form, and keeps the list of the user's earlier submissions. A failure leaves the form as it is. */
export function useSubmissions<
  Form,
  Sent extends Required<Pick<EntrySubmissionRecord, 'name'>> & Pick<EntrySubmissionRecord, 'sourceLinks'>,
>({ form, emptyForm, fetchMine, problem, toSubmission, send }: SubmissionOptions<Form, Sent>) {
  const fetchList = async () => (await fetchMine()).data
  const mine = useLoader(fetchList)
  void mine.load()

  const work = useUnsavedWork({ read: () => form.value, restore: data => (form.value = data) })
  // The starting form may already hold a name, so it is marked as saved before the user has typed
  // anything.
  work.markSaved()

  const create = createOnce({
    send,
    list: fetchList,
    // Alike means the same name and the same first link; when neither has a link, the name alone
    // decides.
    isAlike: (entry, { name, sourceLinks }) =>
      (entry.name ?? '') === name && entry.sourceLinks?.[0]?.url === sourceLinks?.[0]?.url,
  })

  async function submit() {
    // Checked before the conversion, so an incomplete form is never sent.
    const missing = problem()
    if (missing) return showToast(missing)
    const sent = withLoading(t('waTask.submitting'), create(toSubmission()))
    if (!(await succeeds(sent, t('avatarSelect.submitFailed')))) return
    showToast(t('avatarSelect.submitSuccess'))
    form.value = emptyForm()
    // Has to follow the reset, so that the emptied form is what counts as saved.
    work.markSaved()
    void mine.load()
  }

  return proxyRefs({ mine, submit })
}
export type Submissions = ReturnType<typeof useSubmissions>
