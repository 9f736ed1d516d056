import { effectScope, inject, type InjectionKey } from 'vue'
import type { PageQuery } from '@/shell/routes'
import { createBackground } from './appearance/background'
import { createBackgroundMusic } from './appearance/background-music'
import { createBubbleEditor } from './appearance/bubble-editor'
import { createComposer } from './input/composer'
import { createDollConfig } from './doll-config'
import { createDrawer } from './settings/drawer'
import { createHistory } from './messages/history'
import { createLatestTurn } from './actions/latest-turn'
import { createMessageActions } from './actions/message-actions'
import { createMessageList } from './messages/message-list'
import { createPictureInput } from './input/picture-input'
import { createPlayback } from './messages/playback'
import { createPlusPanel } from './plus/plus-panel'
import { createPreferences } from './settings/preferences'
import { createQuota } from './turns/quota'
import { createReplyTurn } from './turns/reply-turn'
import { createReplyVersions } from './actions/reply-versions'
import { createSelection } from './actions/selection'
import { createSession } from './turns/session'
import { createSuggestions } from './input/suggestions'
import { createTextSelection } from './actions/text-selection'
import { createTextTurn } from './turns/text-turn'
import { createTrial } from './turns/trial'
import { createVoiceInput } from './input/voice-input'

/**
 * The chat with one doll. Every room owns its state and names the other rooms that it needs. They may be made after
 * it, unless it watches them from the start.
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
  quota: ReturnType<typeof createQuota>
  preferences: ReturnType<typeof createPreferences>
  drawer: ReturnType<typeof createDrawer>
  composer: ReturnType<typeof createComposer>
  voiceInput: ReturnType<typeof createVoiceInput>
  pictureInput: ReturnType<typeof createPictureInput>
  messageActions: ReturnType<typeof createMessageActions>
  selection: ReturnType<typeof createSelection>
  textSelection: ReturnType<typeof createTextSelection>
  latestTurn: ReturnType<typeof createLatestTurn>
  replyVersions: ReturnType<typeof createReplyVersions>
  suggestions: ReturnType<typeof createSuggestions>
  plusPanel: ReturnType<typeof createPlusPanel>
  bubbleEditor: ReturnType<typeof createBubbleEditor>
  background: ReturnType<typeof createBackground>
  backgroundMusic: ReturnType<typeof createBackgroundMusic>
  /** Ends every timer, player, socket and listener of the rooms. */
  release(): void
}

export function createChat(options: PageQuery<'pages/world/chat/index'>): Chat {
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
    chat.quota = createQuota(chat)
    chat.preferences = createPreferences(chat)
    chat.drawer = createDrawer(chat)
    chat.composer = createComposer(chat)
    chat.voiceInput = createVoiceInput(chat)
    chat.pictureInput = createPictureInput(chat)
    chat.messageActions = createMessageActions(chat)
    chat.selection = createSelection(chat)
    chat.textSelection = createTextSelection(chat)
    chat.latestTurn = createLatestTurn(chat)
    chat.replyVersions = createReplyVersions(chat)
    chat.suggestions = createSuggestions(chat)
    chat.plusPanel = createPlusPanel(chat)
    chat.bubbleEditor = createBubbleEditor(chat)
    chat.background = createBackground(chat)
    chat.backgroundMusic = createBackgroundMusic(chat)
  })
  return chat
}

export const chatKey: InjectionKey<Chat> = Symbol('chat')
export const useChat = (): Chat => inject(chatKey)!
