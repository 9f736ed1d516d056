import { computed, proxyRefs, ref } from 'vue'
import { api } from '@/api'
import { askConfirm } from '@/shell/dialogs'
import { emitAppEvent } from '@/shell/events'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { succeeds } from '@/utils/app/failure'
import { exclusive } from '@/utils/async/exclusive'
import type { DollStatus } from '../status'

interface Dependencies {
  agentId: string
  status: DollStatus
  hasPicture(): boolean
  reload(): Promise<void>
}

/** Offers the doll to the world, withdraws that request, or recalls the doll. */
export function createPublishing({ agentId, status, hasPicture, reload }: Dependencies) {
  const isDialogOpen = ref(false)
  /** Fixed when the dialog opens, so that a reload cannot change what the user confirms. */
  const actionType = ref<'share' | 'recall'>('share')
  const busy = ref(false)

  function handlePublish() {
    if (status.isSecret && !hasPicture()) return showToast(t('roleConfig.publishNeedImage'))
    actionType.value = status.isSecret ? 'share' : 'recall'
    isDialogOpen.value = true
  }

  const request = exclusive(busy, async (publishStatus: '0' | '1', successText: string) => {
    const change = api.varIvazu.publishStatus(agentId, { publishStatus, tags: [] })
    if (await succeeds(change, t('roleConfig.operationFailed'))) {
      showToast(successText, { icon: 'success' })
      emitAppEvent('agent:refresh')
    }
    isDialogOpen.value = false
    await reload() // also after a failure: without a reply it may have gone through, and the buttons would offer it again
  })

  const confirm = () =>
    actionType.value === 'share'
      ? request('1', t('roleConfig.publishAuditSubmitted'))
      : request('0', t('roleConfig.operationSuccess'))

  async function withdraw() {
    const question = { title: t('roleConfig.withdrawAudit'), content: t('roleConfig.withdrawAuditConfirm') }
    if (await askConfirm(question)) await request('0', t('roleConfig.withdrawAuditSuccess'))
  }

  const buttonText = computed(() => {
    if (status.isPublishAuditPending) return t('roleConfig.publishAuditPendingShort')
    return t(status.isSecret ? 'roleConfig.becomeShared' : 'roleConfig.recallToSecret')
  })

  return proxyRefs({ isDialogOpen, actionType, busy, buttonText, handlePublish, confirm, withdraw })
}
