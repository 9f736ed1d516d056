import { effectScope, inject, type InjectionKey } from 'vue'
import type { Query } from '@/shell/url'
import { createComposer } from './composer'
import { createDollConfig } from './doll-config'
import { createHistory } from './history'
import { createMessageList } from './message-list'
import { createPlayback } from './playback'
import { createReplyTurn } from './reply-turn'
import { createSession } from './session'
import { createTextTurn } from './text-turn'
import { createTrial } from './trial'

/**
 * The chat with one doll. Every room owns its state and names the other rooms that it needs; it reaches them only
 * when it is called, so the order below says nothing.
 */
export interface Chat {
  readonly agentId: string
  list: ReturnType<typeof createMessageList>
  session: ReturnType<typeof createSession>
  textTurn: ReturnType<typeof createTextTurn>
  replyTurn: ReturnType<typeof createReplyTurn>
  playback: ReturnType<typeof createPlayback>
  history: ReturnType<typeof createHistory>
  dollConfig: ReturnType<typeof createDollConfig>
  trial: ReturnType<typeof createTrial>
  composer: ReturnType<typeof createComposer>
  /** Ends every timer, player, socket and listener of the rooms. */
  release(): void
}

export function createChat(options: Query): Chat {
  const scope = effectScope(true)
  const chat = { agentId: options.agentId ?? '', release: () => scope.stop() } as Chat
  scope.run(() => {
    chat.list = createMessageList()
    chat.session = createSession(chat, options)
    chat.textTurn = createTextTurn(chat)
    chat.replyTurn = createReplyTurn(chat)
    chat.playback = createPlayback(chat)
    chat.history = createHistory(chat)
    chat.dollConfig = createDollConfig(chat, options)
    chat.trial = createTrial(chat, options)
    chat.composer = createComposer()
  })
  return chat
}

export const chatKey: InjectionKey<Chat> = Symbol('chat')
export const useChat = (): Chat => inject(chatKey)!
