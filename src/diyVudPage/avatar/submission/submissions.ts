import { proxyRefs, ref } from 'vue'
import { type Envelope } from '@/api/http'
import type { EntrySubmissionRecord } from '@/api/modules/catalogue'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { exclusive } from '@/utils/async/exclusive'
import { useLoader } from '@/utils/async/loader'

export const maxImages = 6

interface SubmissionOptions {
  fetchMine: () => Promise<Envelope<EntrySubmissionRecord[] | null>>
  /** The text that says what the form lacks, if it does. */
  problem: () => string | undefined
  send: () => Promise<unknown>
  reset: () => void
}

/** Sends a form, and keeps the list of the user's earlier submissions. A failure leaves the form as it is. */
export function useSubmissions({ fetchMine, problem, send, reset }: SubmissionOptions) {
  const mine = useLoader(async () => (await fetchMine()).data)
  const submitting = ref(false)
  void mine.load()

  const submit = exclusive(submitting, async () => {
    const missing = problem()
    if (missing) return showToast(missing)
    try {
      await send()
    } catch (error) {
      return showFailure(error, t('avatarSelect.submitFailed'))
    }
    showToast(t('avatarSelect.submitSuccess'))
    reset()
    void mine.load()
  })

  return proxyRefs({ mine, submitting, submit })
}
export type Submissions = ReturnType<typeof useSubmissions>
