import type { AgentRecord } from '@/api/modules/agent'
import { t } from '@/texts'
import { parseTime } from '@/utils/format/time'
import { ossImageUrl } from '@/utils/media/images'
import {
  agentIdOf,
  agentNameOf,
  dollTypeKey,
  dollTypeLabel,
  firstNonNegativeInt,
  isOriginalDoll,
  lastChatPreview,
  type DollTypeKey,
} from './doll'

/** One row of the list in which a user finds, switches and pins dolls. */
export interface DollPickerItem {
  agentId: string
  name: string
  /** Shown when there is no portrait. */
  initial: string
  avatar: string
  pinned: boolean
  isCurrent: boolean
  typeKey: DollTypeKey
  typeLabel: string
  adoptedCnt: number
  fosteredCnt: number
  hasUnread: boolean
  msg: string
  lastChatAtMs: number
}

export interface DollPickerOptions {
  /** In pin order. */
  pinnedIds?: readonly string[]
  /** Picture URLs by doll id. */
  portraits?: Record<string, string>
  fosterCounts?: Record<string, number>
  currentAgentId?: string
}

export const pickerPortraits = (agents: readonly AgentRecord[]) =>
  Object.fromEntries(
    agents.map(agent => [agentIdOf(agent), ossImageUrl(agent.agentAvatar || agent.agentLogo)]),
  )

/** Pinned dolls first, in pin order; then those with the latest chat. */
export function buildDollPickerItems(
  agents: readonly AgentRecord[],
  { pinnedIds = [], portraits = {}, fosterCounts = {}, currentAgentId }: DollPickerOptions = {},
): DollPickerItem[] {
  const place = new Map(pinnedIds.map((id, index) => [id, index]))
  const items = agents.map((agent): DollPickerItem => {
    const agentId = agentIdOf(agent)
    const name = agentNameOf(agent)
    const unread = agent.proactiveMessage?.trim() ?? ''
    const own = isOriginalDoll(agent)
    return {
      agentId,
      name,
      initial: [...name.trim()][0] ?? '?',
      avatar: portraits[agentId] ?? '',
      pinned: place.has(agentId),
      isCurrent: agentId === currentAgentId,
      typeKey: dollTypeKey(agent),
      typeLabel: dollTypeLabel(agent),
      adoptedCnt: own
        ? firstNonNegativeInt(agent.adoptCnt, agent.adoptedCnt, agent.carrierCnt, agent.citedCnt)
        : 0,
      fosteredCnt: own ? firstNonNegativeInt(fosterCounts[agentId]) : 0,
      hasUnread: unread !== '',
      msg: unread || lastChatPreview(agent) || t('home.drawerNoChat'),
      lastChatAtMs: parseTime(agent.lastChatAt) ?? 0,
    }
  })
  const rank = (item: DollPickerItem) => place.get(item.agentId) ?? Infinity
  return items.sort((a, b) => (a.pinned || b.pinned ? rank(a) - rank(b) : b.lastChatAtMs - a.lastChatAtMs))
}
