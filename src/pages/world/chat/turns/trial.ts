import { computed, proxyRefs, ref } from 'vue'
import { api } from '@/api'
import { failureText } from '@/api/http'
import { openPage } from '@/shell/pages'
import { showToast } from '@/shell/toast'
import type { PageQuery } from '@/shell/routes'
import { t } from '@/texts'
import { handleAgentQuotaError } from '@/features/doll/agent-quota'
import type { ChatServerMessage } from '@/features/conversation/app-chat-client'
import { useTimer } from '@/utils/async/timer'

export type Trial = ReturnType<typeof createTrial>

/** A trial chat with a public doll, and its adoption. */
export function createTrial(agentId: string, options: PageQuery<'pages/world/chat/index'>) {
  const trial = options.trial === '1' || options.trial === 'true'
  const trialLimit = ref(30)
  const trialRemaining = ref<number>()
  const trialEnded = ref(false)
  const showAdoptDialog = ref(false)
  const adoptLoading = ref(false)
  const nextPage = useTimer()

  function handleTrialStatus({ limit = 0, remaining }: ChatServerMessage) {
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

  async function handleAdoptConfirm(agentName: string) {
    adoptLoading.value = true
    try {
      const { data: id } = await api.varIvazu.createVud(agentId, { agentName })
      showToast(t('world.createDollSuccess'), { icon: 'success' })
      showAdoptDialog.value = false
      if (id) nextPage.start(1500, () => void openPage('homeCom/role-config/index', { agentId: id }))
    } catch (error) {
      if (handleAgentQuotaError(error)) showAdoptDialog.value = false
      else showToast(failureText(error, t('world.createFailed')))
    } finally {
      adoptLoading.value = false
    }
  }

  return proxyRefs({
    trial,
    trialEnded,
    trialBannerText,
    showAdoptDialog,
    adoptLoading,
    handleTrialStatus,
    markTrialEnded,
    handleAdoptConfirm,
  })
}
