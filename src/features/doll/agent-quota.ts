import { api } from '@/api'
import { ApiError, failureText } from '@/api/errors'
import type { AgentQuota } from '@/api/modules/agent'
import { askConfirm } from '@/shell/dialogs'
import { openPage } from '@/shell/pages'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'

/** Null when it is not known; never rejects. */
export async function fetchAgentQuota(): Promise<AgentQuota | null> {
  try {
    const { data } = await api.agent.getAgentQuota()
    return (
      data && {
        limit: data.limit ?? 0,
        used: data.used ?? 0,
        member: Boolean(data.member),
        memberLimit: data.memberLimit ?? 0,
      }
    )
  } catch {
    return null
  }
}

const limitCodes = [55008, 55009]

/** The service's code for "doll limit reached", or null for any other error. */
export const agentQuotaErrorCode = (error: unknown): number | null =>
  error instanceof ApiError && limitCodes.includes(error.code as number) ? (error.code as number) : null

/**
 * Explains the doll limit and offers membership to non-members. Fetches the quota unless it is passed;
 * without one it shows `fallbackMsg`.
 */
export async function showAgentQuotaGate(options: { quota?: AgentQuota | null; fallbackMsg?: string } = {}) {
  const quota = 'quota' in options ? options.quota : await fetchAgentQuota()
  if (!quota) return void (options.fallbackMsg && showToast(options.fallbackMsg))
  if (quota.member)
    return void askConfirm({
      title: t('agentQuota.fullTitle'),
      content: t('agentQuota.fullTip', [quota.limit]),
      showCancel: false,
      tone: 'warning',
    })
  const goMember = await askConfirm({
    title: t('agentQuota.gateTitle'),
    content: t('agentQuota.gateTip', [quota.limit, quota.memberLimit]),
    confirmText: t('agentQuota.goMember'),
  })
  if (goMember) await openPage('pages/member/index')
}

/** For every request that creates a doll: if the error is the doll limit, shows the notice and returns true. */
export function handleAgentQuotaError(error: unknown): boolean {
  if (!agentQuotaErrorCode(error)) return false
  void showAgentQuotaGate({ fallbackMsg: failureText(error, '') })
  return true
}
