import { proxyRefs, ref, shallowRef } from 'vue'
import type { MsgAction } from '@/features/conversation/MsgActionMenu.vue'
import { copyMessageText } from '@/features/conversation/copy-message'
import type { Composer } from '../input/composer'
import type { LatestExchange } from './latest-exchange'
import type { ReplyVersions } from './reply-versions'
import type { MessageSelection } from './selection'
import type { TextSelection } from './text-selection'
import type { ChatMessageRecord } from '../messages/message'

interface Dependencies {
  composer: Composer
  latestExchange: LatestExchange
  replyVersions: ReplyVersions
  selection: MessageSelection
  textSelection: TextSelection
}

/** The long-press menu of a message. */
export function createMessageActions({
  composer,
  latestExchange,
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
      canEdit: latestExchange.canEditMessage(message),
      canRecall: latestExchange.canRecallMessage(message),
      canHistory: !latestExchange.regenerating && replyVersions.canPickVersion(message),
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
        return latestExchange.openEditMessagePanel()
      case 'recall':
        return void latestExchange.recallCurrentMessage(message)
      case 'history':
        return replyVersions.openRegenHistory(message)
    }
  }

  return proxyRefs({ showActionMenu, pressed, openMessageActions, handleMessageAction })
}
