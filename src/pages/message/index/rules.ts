import type { UserMessage } from '@/api/modules/message'
import { relativeMessageTime } from '@/features/messages/message'
import { resolvePushRoute } from '@/features/push/routing'
import type { PageTarget } from '@/shell/routes'
import type { TimeWords } from '@/utils/format/time-ago'

export type MessageCategory = 'follow' | 'comment' | 'system'

const commentSourceTypes = ['chat_reply', 'agent_chat', 'murmur_reply', 'chat_like', 'agent_score']
const hiddenSourceTypes = ['agent_like', 'agent_collect']

export const isListed = ({ sourceType }: UserMessage) => !hiddenSourceTypes.includes(sourceType ?? '')
export const isUnread = ({ readStatus }: UserMessage) => readStatus === 0

export function categoryOf({ type, sourceType }: UserMessage): MessageCategory {
  if (type === 2) return 'system'
  if (sourceType === 'user_follow') return 'follow'
  return commentSourceTypes.includes(sourceType ?? '') ? 'comment' : 'system'
}

/** The first read message if it follows an unread one, else -1. */
export const dividerIndexOf = (messages: UserMessage[]) =>
  messages.findIndex(message => !isUnread(message)) || -1

export const noticeRoute = 'pages/message/notice/index'

/** The page that a message is about; undefined when it lacks the id for that. */
export function messageTarget(message: UserMessage): PageTarget | undefined {
  const { sourceType, sourceId, agentId } = message
  const reminder = resolvePushRoute(sourceType, sourceId)
  if (reminder) return reminder
  if (categoryOf(message) === 'system') return [noticeRoute]
  if (sourceType === 'murmur_reply')
    return agentId ? ['pages/world/murmur/agent/index', { agentId }] : ['pages/world/murmur/index']
  const id = String((sourceType === 'user_follow' || sourceType === 'agent_score' ? sourceId : agentId) ?? '')
  if (!id) return
  return sourceType === 'user_follow'
    ? ['pages/world/user/index', { userId: id }]
    : ['pages/world/detail/index', { id }]
}

/** Deliberately not translated. */
const timeWords: TimeWords = {
  justNow: () => '刚刚',
  minutesAgo: n => `${n}分钟前`,
  hoursAgo: n => `${n}小时前`,
  yesterday: () => '昨天',
  daysAgo: n => `${n}天前`,
}

export const formatTime = (value: unknown) => relativeMessageTime(value, timeWords)
