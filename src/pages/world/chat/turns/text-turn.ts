import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { useCareNotice } from '@/features/conversation/care-notice'
import { textAbove } from '@/features/conversation/typed-text'
import type { Session } from './session'
import type { Composer } from '../input/composer'
import type { Quota } from './quota'
import type { MessageList } from '../messages/message'
import type { PendingReply } from './pending-reply'

/** A quote is sent as the first line of the message. */
export const quotedWireText = (text: string, quote?: string) =>
  quote ? `${t('chat.quotePrefix', { text: quote })}\n${text}` : text

interface Dependencies {
  list: MessageList
  session: Session
  composer: Composer
  quota: Quota
  pendingReply: PendingReply
}

export type TextTurn = ReturnType<typeof createTextTurn>

/** Sends the user's texts. */
export function createTextTurn({ list, session, composer, quota, pendingReply }: Dependencies) {
  const careNotice = useCareNotice()

  function sendDraft() {
    say(composer.draft.trim(), { quote: composer.quotedText, onSent: composer.clearQuote })
  }

  /** Shows and sends a text of the user. One about self-harm opens the care notice first. */
  function say(text: string, { quote = '', onSent = () => {} } = {}) {
    if (!text || !canSend()) return
    const { draft } = composer
    const rest = draft.trim() === text ? '' : draft
    function send() {
      if (!canSend()) return
      const wireText = quotedWireText(text, quote)
      list.pushMessage({ role: 'me', type: 'text', text, quote, wireText })
      composer.draft = rest
      onSent()
      sendText(wireText)
    }
    if (careNotice.openFor(text, send))
      composer.draft = textAbove(text, rest) // the app may end before the answer
    else send()
  }

  /** Shows a toast and tries to reconnect when the socket is not ready, or asks for the login that it needs. */
  function canSend(): boolean {
    if (quota.isClosed) return false
    if (session.connState === 'ready') return true
    if (!session.needsLogin) showToast(session.connectionUnavailableText())
    void session.reconnect()
    return false
  }

  /** The pending bubble is added first, so that a failed send can mark it. */
  function sendText(text: string) {
    pendingReply.add()
    list.scrollToBottom()
    session.sendText(text)
  }

  return { careNotice, canSend, sendDraft, say, sendText }
}
