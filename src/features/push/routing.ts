import type { PageTarget } from '@/shell/routes'
import { parseJson, readObject } from '@/utils/format/values'

export const messageCentreRoute = 'pages/message/index/index'

const textOf = (value: unknown) =>
  typeof value === 'string' || typeof value === 'number' ? String(value) : ''

/** The page of a reminder; undefined for any other source type. */
export function resolvePushRoute(sourceType: unknown, sourceId: unknown): PageTarget | undefined {
  const id = textOf(sourceId)
  switch (textOf(sourceType).toLowerCase()) {
    case 'vault_watch':
      return ['pages/world/vault/watch/index']
    case 'vault_item':
      return ['pages/world/vault/todo/index']
    case 'wacal_todo':
      return ['pages/world/wacal/index/index']
    case 'member_expire':
    case 'member_renew_failed':
      return ['pages/member/index']
    case 'invite_reward':
      return ['pages/world/user/index', { invite: 1 }]
    case 'wacal_show':
      return id ? ['pages/world/wacal/detail/index', { id }] : ['pages/world/wacal/liked/index']
    case 'foster_accepted':
      return id ? ['pages/world/foster/share/index', { agentId: id }] : ['pages/home/index/index']
    case 'foster_cancelled':
      return id ? ['pages/world/chat/index', { agentId: id }] : ['pages/home/index/index']
    case 'story_digest':
      return id ? ['pages/world/story/detail/index', { id }] : ['pages/world/user/index']
  }
}

/** The page that a tapped notification opens. Its payload is the data or the data's `payload`, either possibly JSON. */
export function pushTarget(data: unknown): PageTarget | undefined {
  const raw = readObject(data).payload ?? data
  if (typeof raw === 'string' && !parseJson(raw)) return
  const payload = readObject(raw)
  const sourceType = textOf(payload.sourceType).toLowerCase()
  const [sourceId, agentId] = [textOf(payload.sourceId), textOf(payload.agentId)]
  const matches = (category: string, ...types: string[]) =>
    payload.category === category || types.includes(sourceType)
  const centre: PageTarget = [messageCentreRoute]

  if (matches('murmur') || sourceType.startsWith('murmur_')) return ['pages/world/murmur/index']
  const reminder = resolvePushRoute(sourceType, sourceId)
  if (reminder) return reminder
  if (matches('notice', 'notice')) return centre
  if (matches('follow', 'user_follow'))
    return sourceId ? ['pages/world/user/index', { userId: sourceId }] : undefined
  if (matches('reaction', 'agent_like', 'agent_collect', 'agent_score'))
    return sourceId ? ['pages/world/detail/index', { id: sourceId }] : undefined
  if (matches('comment', 'chat_reply', 'agent_chat', 'chat_like') && agentId)
    return ['pages/world/detail/index', { id: agentId }]
  return centre
}
