import type { AgentRecord } from '@/api/modules/agent'
import { t } from '@/texts'

export type DollTypeKey = 'foster' | 'lost' | 'carrier' | 'shared' | 'secret'

/** The service sends ids as numbers or strings. */
export const agentIdOf = (agent: AgentRecord): string => String(agent.agentId ?? agent.id ?? '')
export const agentNameOf = (agent: AgentRecord): string => agent.agentName || t('home.defaultUser')

const typesByStatus: Record<string, [DollTypeKey, string]> = {
  6: ['foster', 'statusFoster'],
  7: ['foster', 'statusFosterRevoked'],
  4: ['lost', 'statusAbandoned'],
  5: ['lost', 'statusAbandonedOrigin'],
}

function dollType(agent: AgentRecord): [DollTypeKey, string] {
  const status = String(agent.publishStatus ?? '')
  if (status in typesByStatus) return typesByStatus[status]
  if (agent.oriId) return ['carrier', 'statusCarrier']
  return status === '1' ? ['shared', 'statusShared'] : ['secret', 'statusSecret']
}

export const dollTypeKey = (agent: AgentRecord): DollTypeKey => dollType(agent)[0]
export const dollTypeLabel = (agent: AgentRecord): string => t(`deviceItem.${dollType(agent)[1]}`)

/** The user's own first-hand doll: only such dolls have adopters and foster parents. */
export const isOriginalDoll = (agent: AgentRecord): boolean =>
  !agent.oriId && !(String(agent.publishStatus ?? '') in typesByStatus)

/** The first numeric value, as a non-negative integer. */
export function firstNonNegativeInt(...values: unknown[]): number {
  const found = values.find(value => value != null && value !== '' && Number.isFinite(Number(value)))
  return Math.max(0, Math.trunc(Number(found ?? 0)))
}

export function lastChatPreview(agent: AgentRecord): string {
  const picture = Number(agent.lastChatDataType) === 3 ? t('home.chatImageMsg') : ''
  const text = agent.lastChatContent?.trim() || picture
  return text && Number(agent.lastChatType) === 1 ? t('home.chatMineFmt', { text }) : text
}
