import { computed, proxyRefs, ref } from 'vue'
import { api } from '@/api'
import { inBackground } from '@/api/login'
import type { QuizGroup, QuizQuestion } from '@/api/modules/personaQuiz'
import { useAppEvent } from '@/shell/events'
import { onBackPress } from '@/shell/pages'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { useUnsavedWork } from '@/utils/app/unsaved-work'
import { exclusive } from '@/utils/async/exclusive'
import { useLoader } from '@/utils/async/loader'
import { fromDraft, isAnswered, payloadAnswers, type Answers } from './answers'

const longToast = { duration: 2600 }

/** The questions page by page, their draft on the service, and the persona written from the answers. */
export function createQuiz(agentId: string, scrollToTop: () => void) {
  const answers = ref<Answers>({})
  const pageIndex = ref(0)
  const savingDraft = ref(false)
  const result = ref('')
  const resultVisible = ref(false)
  /** The answers as last read or saved; undefined before the first read. A save replaces them all. */
  let stored: Answers | undefined
  let hasSaveFailed = false
  const work = useUnsavedWork({
    read: () => answers.value,
    restore: given => Object.assign(answers.value, given),
  })

  /** Takes over the stored answers, except to questions answered here. Returns the code of the group that the user was on. */
  async function readDraft() {
    const { data } = await api.personaQuiz.getDraft(agentId)
    const latest = fromDraft(data?.answers)
    for (const code of Object.keys({ ...stored, ...latest }))
      if (JSON.stringify(answers.value[code]) === JSON.stringify(stored?.[code]))
        answers.value[code] = latest[code]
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
  const save = exclusive(savingDraft, async () => {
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
    }
  })
  const saveSilently = () => void save().catch(() => {})

  async function saveDraft() {
    try {
      await save()
      showToast(t('personaQuiz.saved'))
    } catch (error) {
      showFailure(error, t('personaQuiz.saveFailed'))
    }
  }

  function saveInBackground() {
    if (group.value && (stored || work.isDirty())) inBackground(saveSilently)
  }
  useAppEvent('app:hide', saveInBackground)

  // The draft is saved while the page closes. Where that would fail, the shell asks whether the answers may be lost.
  onBackPress(() => {
    if (!work.isDirty() || hasSaveFailed || !navigator.onLine) return
    saveSilently()
    work.markSaved()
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
    savingDraft,
    generating: computed(() => generation.loading),
    result,
    resultVisible,
    isStarted: ({ questions }: QuizGroup) => questions.some(hasAnswer),
    turnTo,
    saveDraft,
    generate,
  })
}
