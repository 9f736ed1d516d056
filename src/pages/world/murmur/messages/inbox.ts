import { api } from '@/api'
import type { UserMessage } from '@/api/modules/message'
import { isMurmurNotification } from '@/features/messages/message'
import { t } from '@/texts'
import { parseTime } from '@/utils/format/time'

const maxAge = 30 * 86_400_000

export const isUnread = ({ readStatus }: UserMessage) => String(readStatus) === '0'

/** The murmur notifications of the last 30 days, the newest first and undated ones last. */
export function recentNotifications(messages: UserMessage[]): UserMessage[] {
  const timeOf = ({ createDate }: UserMessage) => parseTime(createDate) ?? 0
  return messages
    .filter(
      message =>
        isMurmurNotification(message) && (!timeOf(message) || Date.now() - timeOf(message) <= maxAge),
    )
    .sort((a, b) => timeOf(b) - timeOf(a))
}

/** Gives each reply the text and picture of its post, as far as the feed has them. */
async function addPreviews(messages: UserMessage[]) {
  const replies = messages.filter(
    ({ sourceType, sourceId }) => sourceType === 'murmur_reply' && sourceId != null,
  )
  if (!replies.length) return
  const feed = await api.murmur.feed({ page: 1, limit: 100 }).catch(() => undefined)
  for (const reply of replies) {
    const post = feed?.data?.list?.find(({ id }) => String(id) === String(reply.sourceId))
    if (!post) continue
    reply.murmurContent = post.content
    reply.thumbnail ||= post.imageUrl || post.image || post.coverUrl
  }
}

export async function fetchInbox(): Promise<UserMessage[]> {
  const { data } = await api.message.getList({ page: 1, limit: 100, type: 1, category: 'murmur' })
  const messages = recentNotifications(data.list)
  await addPreviews(messages)
  return messages
}

/** False when the service did not take it. */
export async function markOneRead(message: UserMessage): Promise<boolean> {
  try {
    if (isUnread(message)) await api.message.markRead(message.id)
    message.readStatus = 1
    return true
  } catch {
    return false
  }
}

export function rowTexts(message: UserMessage) {
  const title = message.title ?? ''
  const actor =
    message.senderName ||
    message.agentName ||
    message.sourceName ||
    message.fromName ||
    /[「“"]([^」”"]+)[」”"]/.exec(title)?.[1] ||
    t('murmur.title')
  const lead = [`「${actor}」`, `“${actor}”`, `"${actor}"`, actor].find(form => title.startsWith(form)) ?? ''
  const owner = message.ownerName || message.ownerNickname || message.agentOwnerName
  const detail = typeof message.detailContent === 'string' && message.detailContent
  return {
    actor,
    body: [title.slice(lead.length), message.content].filter(Boolean).join('：'),
    quote: detail || message.quoteContent || message.murmurContent,
    ownerTag: owner ? t('murmur.othersDoll', { name: owner }) : t('murmur.myDoll'),
  }
}
