import { computed, getCurrentScope, proxyRefs, ref, shallowRef } from 'vue'
import { failureCode } from '@/api/errors'
import type { Generated, GenerationQuota } from '@/api/modules/story-drafting'
import { showDraftingFailure } from '@/features/story/drafting/failure'
import { dailyLimitCode, membersOnlyCode, offerMembership } from '@/features/story/drafting/membership'
import { fillWishPrompt } from '@/features/story/wish-prompt'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { copyWithToast } from '@/utils/app/copy'
import { exclusive } from '@/utils/async/exclusive'
import { useLoader } from '@/utils/async/loader'
import { readNumber } from '@/utils/format/values'

interface Generator<Result> {
  fetchQuota: () => Promise<GenerationQuota | null>
  /** Resolves to undefined when the reply holds nothing usable. */
  generate: (wish: string) => Promise<Result | undefined>
  texts: () => { intro: string; needWish: string; failed: string }
  onDailyLimit: () => unknown
}

export type Generation = ReturnType<typeof useGeneration<Generated>>

/** Has the service write something from a wish, within the member's daily quota. */
export function useGeneration<Result extends Generated>(generator: Generator<Result>) {
  const scope = getCurrentScope()!
  const wish = ref('')
  const busy = ref(false)
  const result = shallowRef<Result>()
  const quota = useLoader(generator.fetchQuota)
  /** While the quota is unknown the service decides. */
  const isAllowed = computed(() => !quota.data || quota.data.dailyLimit > 0)
  const memberLimit = () => readNumber(quota.data?.memberDailyLimit)

  const quotaText = computed(() => {
    if (!quota.data) return generator.texts().intro
    return isAllowed.value
      ? t('story.cardUsage.gen.remaining', [readNumber(quota.data.remaining)])
      : t('story.cardUsage.gen.memberSub', [memberLimit()])
  })

  const updateQuota = (fields: Generated['quota']) => quota.data && Object.assign(quota.data, fields)
  const askMembership = () =>
    void offerMembership({
      title: t('story.cardUsage.gen.memberTitle'),
      content: t('story.cardUsage.gen.memberTip', [memberLimit()]),
      maskClosable: true,
    })

  function handleFailure(error?: unknown) {
    if (!scope.active) return
    const code = failureCode(error)
    if (code === membersOnlyCode) {
      updateQuota({ dailyLimit: 0 })
      askMembership()
    } else if (code === dailyLimitCode) {
      updateQuota({ remaining: 0 })
      generator.onDailyLimit()
    } else showDraftingFailure(error, generator.texts().failed)
  }

  const run = exclusive(busy, async () => {
    if (!isAllowed.value) return askMembership()
    if (!wish.value.trim()) return showToast(generator.texts().needWish)
    try {
      const generated = await generator.generate(wish.value.trim())
      if (!generated) return handleFailure()
      result.value = generated
      updateQuota(generated.quota)
    } catch (error) {
      handleFailure(error)
    }
  })

  const copyPrompt = exclusive(async () => {
    if (!quota.data?.copyPrompt) await quota.load()
    const text = fillWishPrompt(quota.data?.copyPrompt ?? '', wish.value, quota.data?.wishHint ?? '')
    if (text) await copyWithToast(text, t('story.cardUsage.gen.copied'))
    else showFailure(quota.error, t('story.cardUsage.gen.promptUnavailable'))
  })

  return proxyRefs({ wish, busy, result, quotaText, loadQuota: quota.load, run, copyPrompt })
}
