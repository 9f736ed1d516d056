/*
 * Turns the member's benefits into character limits for the editor and measures the script against
 * them. One loader supplies the member data and the limits are computed from it, so fallbacks
 * apply until an answer brings other values. The check before publishing compares the opening and
 * the summed chapters with their limits and, on excess, tells the user before it returns true.
 */
import { computed, proxyRefs, ref } from 'vue'
import { api } from '@/api'
import type { MemberBenefits } from '@/api/modules/member'
import { offerMembership } from '@/features/story/drafting/membership'
import { chapterLength } from '@/features/story/script'
import { t } from '@/texts'
import { useLoader } from '@/utils/async/loader'
import { isOn } from '@/utils/format/values'
import { warn } from './dialogs'
import { perItem } from './per-item'
import type { Story } from './story'

export type Quotas = ReturnType<typeof createQuotas>

/** The first usable value of a benefit. 0 is unlimited and becomes Infinity. */
export function readQuota(values: unknown[], fallback: number): number {
  // Null and '' go before the conversion, because Number turns both into 0, which would then mean
  // unlimited. Undefined becomes NaN and fails the finite check.
  const quota = values
    .filter(value => value !== null && value !== '')
    .map(Number)
    .find(value => Number.isFinite(value) && value >= 0)
  // `??` lets a found 0 win over the fallback, and `||` then lifts it: [0, 5] gives Infinity, [-1,
  // 5] gives 5.
  return (quota ?? fallback) || Infinity
}

const quotaText = (quota: number) => (quota === Infinity ? '∞' : String(quota))

export const maxlengthOf = (quota: number) => (quota === Infinity ? undefined : quota)

/** How much the user may write, in UTF-16 code units. */
export function createQuotas(story: Story) {
  const hasAnswered = ref(false)
  // A failed request counts as an answer too, so the upsell does not wait for a success.
  const onAnswer = () => (hasAnswered.value = true)
  const member = useLoader(async () => (await api.member.getInfo()).data, {
    onData: onAnswer,
    onError: onAnswer,
  })
  const isMember = () => isOn(member.data?.member)

  const quotaOf = (benefit: keyof MemberBenefits, fallback: number) =>
    computed(() => readQuota([member.data?.currentBenefits?.[benefit], member.data?.[benefit]], fallback))
  const opening = quotaOf('storyOpeningMaxChars', 2000)
  const body = quotaOf('storyBodyMaxChars', 2000)

  const lengthOf = perItem(chapterLength)
  const bodyLength = computed(() =>
    story.script.chapters.reduce((sum, chapter) => sum + lengthOf(chapter), 0),
  )

  function askMoreChars() {
    // The offer quotes `memberBenefits`, not the `currentBenefits` that set the user's own limits.
    const limits = (['storyOpeningMaxChars', 'storyBodyMaxChars'] as const).map(benefit =>
      quotaText(readQuota([member.data?.memberBenefits?.[benefit]], 10_000)),
    )
    return offerMembership({
      title: t('story.needMoreCharsTitle'),
      content: t('story.needMoreCharsTip', limits),
      maskClosable: true,
    })
  }

  return proxyRefs({
    opening,
    body,
    cardUsage: quotaOf('storyCardTemplateMaxChars', 2000),
    characters: quotaOf('storyCharactersMaxChars', 1000),
    bodyLength,
    showUpsell: computed(() => hasAnswered.value && !isMember()),
    refresh: member.load,
    askMoreChars,
    /** True, after telling the user, when the opening or the chapters are too long to publish. */
    blockOnExcess(): boolean {
      if (story.script.opening.length <= opening.value && bodyLength.value <= body.value) return false
      const limits = [opening.value, body.value].map(quotaText)
      // The dialog is not awaited, so the caller gets its true at once.
      void (isMember() ? warn(t('story.overQuotaTitle'), t('story.overQuotaTip', limits)) : askMoreChars())
      return true
    },
  })
}
