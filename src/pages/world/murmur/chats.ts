import { computed, proxyRefs } from 'vue'
import { api } from '@/api'
import type { AgentRecord, DollPictures } from '@/api/modules/agent'
import { lastChatPreview } from '@/features/doll/doll'
import { formatAge } from '@/features/messages/message'
import { dollPictureOf } from '@/features/murmur/post'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { useLoader } from '@/utils/async/loader'
import { parseTime } from '@/utils/format/time'
import { readNumber } from '@/utils/format/values'
import { isDefaultAvatar } from '@/utils/media/images'

/** With the other names under which the doll list may carry a field. */
type ChatDoll = AgentRecord &
  DollPictures &
  Partial<Record<'agentDesc' | 'remark' | 'lastMessage' | 'recentMessage' | 'lastChatMessage', string>> &
  Partial<Record<'lastChatTime' | 'unreadCnt' | 'unread', string | number>>

function chatRowOf(doll: ChatDoll) {
  const chatAt = parseTime(doll.lastChatAt || doll.lastChatTime) ?? 0
  const picture = dollPictureOf(doll)
  return {
    agentId: String(doll.agentId ?? doll.id ?? ''),
    agentName: doll.agentName ?? '',
    avatar: isDefaultAvatar(picture) ? '' : picture,
    desc: doll.agentDesc || doll.introduction || doll.remark,
    lastText: lastChatPreview({
      ...doll,
      lastChatContent: doll.lastChatContent || doll.lastMessage || doll.recentMessage || doll.lastChatMessage,
    }),
    unread: readNumber(doll.unreadCount ?? doll.unreadCnt ?? doll.unread),
    timeText: formatAge(chatAt),
    chatAt,
    sortAt: chatAt || (parseTime(doll.lastConnectedAt) ?? 0),
  }
}

/** Dolls with a chat come first, the latest one at the top; the others follow by their last connection. */
export const buildChatList = (dolls: ChatDoll[]) =>
  dolls
    .map(chatRowOf)
    .filter(row => row.agentId)
    .sort((a, b) => Math.sign(b.chatAt) - Math.sign(a.chatAt) || b.sortAt - a.sortAt)

/** The user's dolls: the chat tab's rows, and the pictures for records that bring none. */
export function createChats(isShown: () => boolean) {
  const dolls = useLoader(async () => (await api.agent.getAgentList()).data ?? [], {
    onError(error): void {
      if (isShown() && rows.value.length) showFailure(error, t('murmur.chatLoadFailed'))
    },
  })
  const rows = computed(() => buildChatList(dolls.data ?? []))

  return proxyRefs({
    rows,
    loaded: computed(() => !!dolls.data),
    failed: computed(() => dolls.failed),
    error: computed(() => dolls.error),
    unread: computed(() => rows.value.reduce((sum, row) => sum + row.unread, 0)),
    load: dolls.load,
    avatarOf: (id: unknown) => rows.value.find(({ agentId }) => agentId === String(id))?.avatar,
  })
}
