import { proxyRefs } from 'vue'
import { askDeleteMessages, useSelection } from '@/features/conversation/selection'
import { stashSharePayload, type ChatShareMessage } from '@/features/conversation/share-stash'
import { namesOf } from '@/features/group-chat/session'
import { openPage } from '@/shell/pages'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { ossImageUrl } from '@/utils/media/images'
import { titleOf, type Room } from '../room'
import type { Actions } from './actions'
import { isSelectable, type GroupChatMessage, type MessageList } from './message'

export const canShareMessage = (message: GroupChatMessage) =>
  isSelectable(message) && !!(message.text.trim() || message.imageUrl)

const toShareMessage = ({ role, type, text, doll, imageUrl = '' }: GroupChatMessage): ChatShareMessage => ({
  role: role === 'me' ? 'me' : 'assistant',
  name: doll?.agentName ?? '',
  avatar: ossImageUrl(doll?.avatar),
  type,
  text,
  imageUrl,
})

export type MessageSelection = ReturnType<typeof createSelection>

export function createSelection(room: Room, list: MessageList, actions: Actions) {
  const selection = useSelection(
    () => list.messages,
    (message, purpose) =>
      purpose === 'share' ? canShareMessage(message) : actions.canDeleteMessage(message),
  )

  async function confirmDeleteSelected() {
    const messages = selection.selected.value
    if (!(await askDeleteMessages(messages.length))) return
    selection.exitSelectionMode()
    await actions.deleteMessages(messages)
  }

  function shareSelected() {
    const messages = selection.selected.value.filter(canShareMessage).map(toShareMessage)
    if (!messages.length) return showToast(t('chat.shareEmpty'))
    stashSharePayload({
      kind: 'group',
      id: room.roomId,
      roomName: titleOf(room),
      memberCount: namesOf(room.members).length + 1,
      memberAvatars: room.members
        .slice(0, 4)
        .map(({ agentName, avatar }) => ({ name: agentName, avatar: ossImageUrl(avatar) })),
      messages,
    })
    selection.exitSelectionMode()
    void openPage('pages/world/chat/share/index', { roomId: room.roomId })
  }

  return proxyRefs({ ...selection, confirmDeleteSelected, shareSelected })
}
