/*
 * Tracks how many messages of a trial chat remain and turns that into the banner text. Status
 * messages update the count, and a count of zero or less, or a direct call, ends the trial.
 * Nothing here reverts the end, even if a later status reports a positive count.
 */
import { computed, proxyRefs, ref } from 'vue'
import type { PageQuery } from '@/shell/routes'
import { t } from '@/texts'
import { useAdoption } from '@/features/doll/adoption'
import type { ChatServerMessage } from '@/features/conversation/app-chat-client'

export type Trial = ReturnType<typeof createTrial>

/** A trial chat with a public doll, and its adoption. */
export function createTrial(agentId: string, options: PageQuery<'pages/world/chat/index'>) {
  const trial = options.trial === '1' || options.trial === 'true'
  const trialLimit = ref(30)
  const trialRemaining = ref<number>()
  const trialEnded = ref(false)

  function handleTrialStatus({ limit = 0, remaining }: ChatServerMessage) {
    // A missing limit defaults to 0 and keeps the earlier total. Until a remaining count arrives,
    // the banner shows the full total as remaining, 30 of 30 at first.
    if (limit > 0) trialLimit.value = limit
    if (typeof remaining !== 'number') return
    trialRemaining.value = remaining
    if (remaining <= 0) markTrialEnded()
  }

  function markTrialEnded() {
    trialEnded.value = true
  }

  const trialBannerText = computed<string>(() =>
    trialEnded.value
      ? t('chat.trialEndedTip')
      : t('chat.trialRemaining', { n: trialRemaining.value ?? trialLimit.value, total: trialLimit.value }),
  )

  return proxyRefs({
    trial,
    trialEnded,
    trialBannerText,
    adoption: useAdoption(() => agentId),
    handleTrialStatus,
    markTrialEnded,
  })
}
