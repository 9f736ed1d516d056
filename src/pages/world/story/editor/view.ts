import { computed, proxyRefs, ref, watch } from 'vue'
import { pageScrollTo, usePage } from '@/shell/pages'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import type { Gaps, Step } from './gaps'
import type { Story } from './story'

export type View = ReturnType<typeof createView>
/** The texts that take card snippets and have a full-screen editor. */
export type LongField = 'opening' | 'openingMarkup'

/** Which step and which layers are shown. */
export function createView(story: Story, gaps: Gaps) {
  const page = usePage()
  const step = ref<Step>(1)
  const showErrors = ref(false)
  const steps = computed((): Step[] => (story.hasChapters ? [1, 2, 3] : [1, 3]))
  const stepAt = (offset: number): Step | undefined => steps.value[steps.value.indexOf(step.value) + offset]

  function show(next: Step, withErrors = false) {
    const behavior = next === step.value ? 'smooth' : 'auto'
    step.value = steps.value.includes(next) ? next : 1
    showErrors.value = withErrors
    pageScrollTo(page, 0, behavior)
  }
  // The engine list may say that there are no chapters when their step is already shown.
  watch(steps, () => steps.value.includes(step.value) || show(1))

  return proxyRefs({
    step,
    steps,
    showErrors,
    /** The index of the chapter whose beat page is open. */
    beatsChapter: ref<number>(),
    fullField: ref<LongField>(),
    insertTarget: ref<LongField>(),
    templatesOpen: ref(false),
    isSkipping: computed(() => showErrors.value && gaps.of(step.value).size > 0),
    show,
    /** The first press on a step with gaps marks them, the second moves on. */
    next() {
      if (gaps.of(step.value).size && !showErrors.value) show(step.value, true)
      else show(stepAt(1) ?? 3)
    },
    /** False on the first step. */
    previous(): boolean {
      const previous = stepAt(-1)
      if (previous) show(previous)
      return !!previous
    },
    /** True, after showing them, when there are gaps that rule out a trial and publishing. */
    blockOnMissing(): boolean {
      const first = gaps.firstBlockingStep()
      if (!first) return false
      show(first, true)
      showToast(t('story.fixRequired'), { duration: 2400 })
      return true
    },
  })
}
