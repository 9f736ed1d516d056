import { proxyRefs, ref, shallowRef } from 'vue'
import type { MsgAction } from '@/features/conversation/MsgActionMenu.vue'
import { copyText } from '@/platform/clipboard'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import type { Chat } from '../chat'
import type { ChatMessageRecord } from '../messages/message'
import { shortText } from '../turns/session'

export async function copyMessageText(text: string): Promise<boolean> {
  const isCopied = await copyText(text)
  showToast(t(isCopied ? 'chat.copySuccess' : 'chat.copyFailed'), { icon: isCopied ? 'success' : 'error' })
  return isCopied
}

/** What a long press on a bubble offers, and the words that the next message answers to. */
export function createMessageActions(
  chat: Pick<Chat, 'composer' | 'latestTurn' | 'replyVersions' | 'selection' | 'textSelection'>,
) {
  const showActionMenu = ref(false)
  /** The message, its bubble on the screen, and what may be done with it beyond the usual. */
  const pressed = shallowRef<{
    message: ChatMessageRecord
    bubble: HTMLElement
    canEdit: boolean
    canRecall: boolean
    canHistory: boolean
  }>()
  const quotedText = ref('')

  function openMessageActions(message: ChatMessageRecord, bubble: HTMLElement) {
    const { latestTurn, replyVersions, selection } = chat
    if (selection.purpose) return
    pressed.value = {
      message,
      bubble,
      canEdit: latestTurn.canEditMessage(message),
      canRecall: latestTurn.canRecallMessage(message),
      canHistory: replyVersions.canPickVersion(message),
    }
    showActionMenu.value = true
  }

  function handleMessageAction(action: MsgAction, message: ChatMessageRecord) {
    const { latestTurn, replyVersions, selection, textSelection } = chat
    switch (action) {
      case 'copy':
        return void copyMessageText(message.text.trim())
      case 'quote':
        return quote(message.text)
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

  /** The next message answers to these words. They go out in front of it, in one line that tells them apart. */
  function quote(text: string) {
    chat.latestTurn.cancelEditMessage()
    quotedText.value = shortText(text.trim().replace(/\s*\n\s*/g, ' '), 120)
    chat.composer.write()
  }

  return proxyRefs({
    showActionMenu,
    pressed,
    quotedText,
    openMessageActions,
    handleMessageAction,
    quote,
    clearQuote() {
      quotedText.value = ''
    },
  })
}
