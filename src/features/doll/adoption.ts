import { proxyRefs, ref } from 'vue'
import type { Id } from '@/api/call'
import { emitAppEvent } from '@/shell/events'
import { useOpenPage } from '@/shell/pages'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { exclusive } from '@/utils/async/exclusive'
import { useTimer } from '@/utils/async/timer'
import { handleAgentQuotaError } from './agent-quota'
import { useDollCopying } from './creation'

/** The state of an `AdoptDialog`. Shortly after an adoption, the copy's role page opens, unless another one has. */
export function useAdoption(agentId: () => string, onAdopted?: (copyId: Id) => void) {
  const open = ref(false)
  const busy = ref(false)
  const nextPage = useTimer()
  const openPage = useOpenPage()
  const copyDoll = useDollCopying()

  const confirm = exclusive(busy, async (agentName: string) => {
    if (!open.value) return
    try {
      const { id: copyId } = await copyDoll(agentId(), agentName)
      emitAppEvent('agent:refresh')
      showToast(t('world.createDollSuccess'), { icon: 'success' })
      open.value = false
      if (!copyId) return
      onAdopted?.(copyId)
      nextPage.start(1500, () => void openPage('homeCom/role-config/index', { agentId: copyId }))
    } catch (error) {
      if (handleAgentQuotaError(error)) open.value = false
      else showFailure(error, t('world.createFailed'))
    }
  })

  return proxyRefs({ open, busy, confirm })
}
