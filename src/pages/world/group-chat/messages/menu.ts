import { proxyRefs, ref, shallowRef } from 'vue'
import { copyMessageText } from '@/features/conversation/copy-message'
import type { MsgAction } from '@/features/conversation/MsgActionMenu.vue'
import type { Actions } from './actions'
import type { GroupChatMessage } from './message'
import type { Playback } from './playback'
import { canShareMessage, type MessageSelection } from './selection'

/** The long-press menu of a message. */
export function createMenu(actions: Actions, selection: MessageSelection, playback: Playback) {
  const isOpen = ref(false)
  const pressed = shallowRef<{ message: GroupChatMessage; bubble: HTMLElement }>()

  const offersFor = (message: GroupChatMessage) => ({
    canShare: canShareMessage(message),
    canRecall: actions.canRecallMessage(message),
    canRegenerate: actions.canRegenerateMessage(message),
    canDelete: actions.canDeleteMessage(message),
  })

  function open(message: GroupChatMessage, bubble: HTMLElement) {
    if (selection.purpose || !Object.values(offersFor(message)).includes(true)) return
    pressed.value = { message, bubble }
    isOpen.value = true
  }

  function run(action: MsgAction, message: GroupChatMessage) {
    switch (action) {
      case 'copy':
        return void copyMessageText(message.text.trim())
      case 'recall':
        return void actions.recallMessage(message)
      case 'regenerate':
        return void actions.regenerateMessage(message)
      case 'share':
      case 'delete':
        playback.stop()
        return selection.enterSelectionMode(message, action)
    }
  }

  return proxyRefs({ isOpen, pressed, offersFor, open, run })
}
