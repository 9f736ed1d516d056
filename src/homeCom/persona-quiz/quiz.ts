import { promiseTimeout } from '@vueuse/core'
import { computed, proxyRefs, ref, shallowRef } from 'vue'
import { api } from '@/api'
import type { QuizGroup, QuizQuestion } from '@/api/modules/personaQuiz'
import { openConfirm } from '@/shell/dialogs'
import { useAppEvent } from '@/shell/events'
import { withLoading } from '@/shell/loading'
import { onBackPress, topPage, useClosePage, usePage } from '@/shell/pages'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { showFailure, succeeds } from '@/utils/app/failure'
import { useUnsavedWork } from '@/utils/app/unsaved-work'
import { useLoader } from '@/utils/async/loader'
import { fromDraft, isAnswered, payloadAnswers, type Answers } from './answers'

const longToast = { duration: 2600 }
/** How long leaving waits for the last save. */
const patienceMs = 1200

/** The questions page by page, their draft on the service, and the persona written from the answers. */
export function createQuiz(agentId: string, scrollToTop: () => void) {
  const page = usePage()
  const closePage = useClosePage()
  const answers = ref<Answers>({})
  const pageIndex = ref(0)
  /** The running save. */
  const saving = shallowRef<Promise<void>>()
  const result = ref('')
  const resultVisible = ref(false)
  /** The answers as last read or saved; undefined before the first read. A save replaces them all. */
  let stored: Answers | undefined
  let hasSaveFailed = false
  const work = useUnsavedWork({
    read: () => answers.value,
    restore(edited, base) {
      answers.value = edited
      if (stored) takeOver(stored, base)
      else stored = base // the draft could not be read
    },
  })

  /** Leaves the questions alone that have been answered here since `before`. */
  function takeOver(latest: Answers, before: Answers = {}) {
    for (const code of Object.keys({ ...before, ...latest }))
      if (JSON.stringify(answers.value[code]) === JSON.stringify(before[code]))
        answers.value[code] = latest[code]
  }

  /** Takes over the stored answers. Returns the code of the group that the user was on. */
  async function readDraft() {
    const { data } = await api.personaQuiz.getDraft(agentId)
    const latest = fromDraft(data?.answers)
    takeOver(latest, stored)
    stored = latest
    return data?.lastGroupCode
  }

  async function loadQuestions() {
    const { data } = await api.personaQuiz.questions()
    if (!Array.isArray(data)) throw new Error('The response has no questions')
    const groups = data.filter(group => group.questions?.length)
    const lastCode = await readDraft().catch(() => undefined)
    const lastIndex = groups.findIndex(({ code }) => code === lastCode)
    pageIndex.value = Math.max(0, lastIndex)
    return groups
  }
  const bank = useLoader(loadQuestions, { onData: work.markSaved })

  const groups = computed(() => bank.data ?? [])
  const group = computed(() => groups.value.at(pageIndex.value))
  const questions = computed(() => groups.value.flatMap(({ questions }) => questions))
  const hasAnswer = ({ code }: QuizQuestion) => isAnswered(answers.value[code])
  const answeredCount = computed(() => questions.value.filter(hasAnswer).length)

  const draft = () => ({
    agentId,
    answers: payloadAnswers(answers.value),
    lastGroupCode: group.value?.code,
  })

  /** Goes on until the service also has what was answered meanwhile. A failure ends it: the user may have changed. */
  async function sendDraft() {
    try {
      await readDraft()
      let sent: ReturnType<typeof draft>
      do {
        sent = draft()
        await api.personaQuiz.saveDraft(sent)
        stored = fromDraft(sent.answers)
      } while (JSON.stringify(sent) !== JSON.stringify(draft()))
      work.markSaved()
      hasSaveFailed = false
    } catch (error) {
      hasSaveFailed = true
      throw error
    } finally {
      saving.value = undefined
    }
  }
  const save = () => (saving.value ??= sendDraft())

  async function saveDraft() {
    const saving = withLoading(t('common.saving'), save()) // only under a mask does the save ask for a login
    if (await succeeds(saving, t('personaQuiz.saveFailed'))) showToast(t('personaQuiz.saved'))
  }

  function saveInBackground() {
    if (group.value && (stored || work.isDirty())) save().catch(() => {})
  }
  useAppEvent('app:hide', saveInBackground)

  /** The save may end after the page has closed. Where it fails before, the shell asks whether the answers may be lost. */
  async function leave() {
    const saved = save().catch(() => {})
    await withLoading(t('common.saving'), Promise.race([saved, promiseTimeout(patienceMs)]))
    if (openConfirm.value || page !== topPage()) await saved // the user is asked for a login
    if (!hasSaveFailed) work.markSaved()
    closePage()
  }
  onBackPress(() => {
    if (!work.isDirty() || hasSaveFailed || !navigator.onLine) return false
    void leave()
    return true
  })

  function turnTo(index: number) {
    if (index === pageIndex.value || !groups.value[index]) return
    pageIndex.value = index
    scrollToTop()
    saveInBackground()
  }

  async function requestPersona() {
    const { data } = await api.personaQuiz.generate({ agentId, answers: payloadAnswers(answers.value) })
    if (!data) throw new Error('The response has no persona')
    return data.prompt ?? ''
  }
  const generation = useLoader(requestPersona, {
    onData(text) {
      result.value = text
      resultVisible.value = true
    },
    onError: error => showFailure(error, t('personaQuiz.generateFailed'), longToast),
  })

  async function generate() {
    if (generation.loading) return
    const missing = questions.value.filter(question => question.required === 1 && !hasAnswer(question))
    if (missing.length) {
      pageIndex.value = groups.value.findIndex(({ questions }) => questions.includes(missing[0]))
      resultVisible.value = false
      scrollToTop()
      const titles = missing.map(({ title }) => title).join('、')
      return showToast(t('personaQuiz.missingRequired', { titles }), longToast)
    }
    if (!answeredCount.value) return showToast(t('personaQuiz.emptyAnswer'))
    await generation.load()
  }

  return proxyRefs({
    bank,
    groups,
    group,
    questions,
    answers,
    answeredCount,
    pageIndex,
    savingDraft: computed(() => !!saving.value),
    generating: computed(() => generation.loading),
    result,
    resultVisible,
    isStarted: ({ questions }: QuizGroup) => questions.some(hasAnswer),
    turnTo,
    saveDraft,
    generate,
  })
}
