import { proxyRefs, ref, shallowRef } from 'vue'
import type { MsgAction } from '@/features/conversation/MsgActionMenu.vue'
import { copyMessageText } from '@/features/conversation/copy-message'
import type { Composer } from '../input/composer'
import type { LatestTurn } from './latest-turn'
import type { ReplyVersions } from './reply-versions'
import type { MessageSelection } from './selection'
import type { TextSelection } from './text-selection'
import type { ChatMessageRecord } from '../messages/message'

interface Dependencies {
  composer: Composer
  latestTurn: LatestTurn
  replyVersions: ReplyVersions
  selection: MessageSelection
  textSelection: TextSelection
}

/** The long-press menu of a message. */
export function createMessageActions({
  composer,
  latestTurn,
  replyVersions,
  selection,
  textSelection,
}: Dependencies) {
  const showActionMenu = ref(false)
  /** The pressed message, its element and the optional actions that apply to it. */
  const pressed = shallowRef<{
    message: ChatMessageRecord
    bubble: HTMLElement
    canEdit: boolean
    canRecall: boolean
    canHistory: boolean
  }>()

  function openMessageActions(message: ChatMessageRecord, bubble: HTMLElement) {
    if (selection.purpose) return
    pressed.value = {
      message,
      bubble,
      canEdit: latestTurn.canEditMessage(message),
      canRecall: latestTurn.canRecallMessage(message),
      canHistory: !latestTurn.regenerating && replyVersions.canPickVersion(message),
    }
    showActionMenu.value = true
  }

  function handleMessageAction(action: MsgAction, message: ChatMessageRecord) {
    switch (action) {
      case 'copy':
        return void copyMessageText(message.text.trim())
      case 'quote':
        return composer.quote(message.text)
      case 'select-text':
        return textSelection.openSelectText(message.text)
      case 'share':
      case 'delete':
        return selection.enterSelectionMode(message, action)
      case 'edit':
        return latestTurn.openEditMessagePanel()
      case 'recall':
        return void latestTurn.recallCurrentMessage(message)
      case 'history':
        return replyVersions.openRegenHistory(message)
    }
  }

  return proxyRefs({ showActionMenu, pressed, openMessageActions, handleMessageAction })
}
