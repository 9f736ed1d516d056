/*
 * Builds a chat in two steps: `createModules` makes the parts and hands them to each other, then
 * `startChat` connects the finished set. Both steps run inside one effect scope, which ties the
 * reactive effects and cleanup handlers of the parts to a single `release`. The parts share one
 * message list and one `agentId`, so a message pushed by one input is the same object that
 * delivery, history and selection work on. The page calls `show` when it comes to the front and
 * `release` at the end. Components reach the chat through `chatKey` and `useChat`.
 */
import { effectScope, inject, type InjectionKey } from 'vue'
import { createDelivery } from '@/features/conversation/delivery'
import { createMessageList } from '@/features/conversation/message-list'
import type { ClosePage } from '@/shell/pages'
import type { PageQuery } from '@/shell/routes'
import { createLatestExchange } from './actions/latest-exchange'
import { createMessageActions } from './actions/message-actions'
import { createReplyVersions } from './actions/reply-versions'
import { createSelection } from './actions/selection'
import { createTextSelection } from './actions/text-selection'
import { createBackground } from './appearance/background'
import { createBackgroundMusic } from './appearance/background-music'
import { createBubbleEditor } from './appearance/bubble-editor'
import { createDollConfig } from './doll-config'
import { createComposer } from './input/composer'
import { createPictureInput } from './input/picture-input'
import { createSuggestions } from './input/suggestions'
import { createVoiceInput } from './input/voice-input'
import { createHistory } from './messages/history'
import type { ChatMessageRecord } from './messages/message'
import { createPlayback } from './messages/playback'
import { createPlusPanel } from './plus/plus-panel'
import { createDrawer } from './settings/drawer'
import { createPreferences } from './settings/preferences'
import { createPendingReply } from './turns/pending-reply'
import { createQuota } from './turns/quota'
import { createRecovery } from './turns/recovery'
import { createReplyTurn } from './turns/reply-turn'
import { createSession } from './turns/session'
import { createTextTurn } from './turns/text-turn'
import { createTrial } from './turns/trial'
import { startChat } from './startup'

type ChatQuery = PageQuery<'pages/world/chat/index'>

/** Each module owns its state and receives the modules that it uses. */
function createModules(options: ChatQuery) {
  // Read once and passed on as a plain string, so a chat stays with one doll for its whole life.
  // Another doll needs another `createChat`. A query without an id gives an empty string, not
  // undefined.
  const agentId = options.agentId ?? ''
  // The order from here on is a dependency order. The modules are constants, so passing one on
  // before its own line has run throws a ReferenceError. Two modules that need each other can't
  // both be served this way.
  const list = createMessageList<ChatMessageRecord>()
  const trial = createTrial(agentId, options)
  const quota = createQuota(agentId, trial)
  const preferences = createPreferences()
  const session = createSession({ agentId, options, trial, quota, preferences })
  const playback = createPlayback(list, preferences)
  const replyVersions = createReplyVersions({ agentId, list, session, trial, playback })
  const history = createHistory({ agentId, list, session, trial, preferences, replyVersions })
  const composer = createComposer({ agentId, list, history, session, trial, preferences })
  const pendingReply = createPendingReply({ list, session, preferences })
  const textTurn = createTextTurn({ list, session, composer, quota, pendingReply })
  // The callback runs later, for a delivery, and not while the modules are created. It gives the
  // message being sent a pending reply row that the answer can fill. Voice and picture input share
  // this one function, so both are sent and resent alike.
  const deliver = createDelivery(list, quota, () => pendingReply.pushReply({ pending: true }))
  const replyTurn = createReplyTurn(list, pendingReply, playback)
  const recovery = createRecovery({ list, deliver, history, pendingReply, textTurn, replyTurn })
  const voiceInput = createVoiceInput({
    agentId,
    list,
    deliver,
    history,
    session,
    textTurn,
    replyTurn,
    quota,
    preferences,
  })
  const pictureInput = createPictureInput({
    agentId,
    list,
    deliver,
    history,
    session,
    replyTurn,
    composer,
    quota,
  })
  const background = createBackground(agentId)
  const bubbleEditor = createBubbleEditor(agentId, trial)
  const backgroundMusic = createBackgroundMusic(agentId)
  // Comes after the background and the bubble editor because a loaded configuration is written
  // into both of them, and into the quota.
  const dollConfig = createDollConfig({ agentId, options, quota, background, bubbleEditor })
  const drawer = createDrawer({ agentId, dollConfig, quota, preferences, background, bubbleEditor })
  const selection = createSelection({ agentId, list, trial, history, dollConfig, composer })
  const textSelection = createTextSelection(composer)
  const latestExchange = createLatestExchange({
    agentId,
    list,
    session,
    pendingReply,
    textTurn,
    replyTurn,
    recovery,
    history,
    playback,
    trial,
    quota,
    composer,
    selection,
    replyVersions,
  })
  const messageActions = createMessageActions({
    composer,
    latestExchange,
    replyVersions,
    selection,
    textSelection,
  })
  const suggestions = createSuggestions({
    agentId,
    list,
    session,
    trial,
    quota,
    voiceInput,
    selection,
    composer,
    textTurn,
    replyTurn,
  })
  const plusPanel = createPlusPanel({ agentId, list, session, textTurn, quota, dollConfig, pictureInput })
  return {
    list,
    trial,
    quota,
    preferences,
    composer,
    session,
    playback,
    pendingReply,
    textTurn,
    replyTurn,
    recovery,
    voiceInput,
    pictureInput,
    background,
    bubbleEditor,
    backgroundMusic,
    dollConfig,
    drawer,
    replyVersions,
    history,
    selection,
    textSelection,
    latestExchange,
    messageActions,
    suggestions,
    plusPanel,
  }
}

/**
 * Derived from the return value, so a module added to the object that `createModules` returns
 * becomes part of the type without a second declaration.
 */
export type Chat = ReturnType<typeof createChat>

/** Creates the chat with one doll and connects it. */
export function createChat(options: ChatQuery, closePage: ClosePage) {
  // The scope is detached: it isn't stopped along with a component or scope that is active when
  // the chat is created. The owner therefore has to call `release`, or the effects keep running.
  const scope = effectScope(true)
  // Effects are collected only while this callback runs synchronously. `run` returns undefined
  // only for a stopped scope, and this one is new, which is why the result can be asserted as
  // present.
  return scope.run(() => {
    const modules = createModules(options)
    startChat(modules, options, closePage)
    return {
      ...modules,
      /** Call when the page is shown. */
      show() {
        // The session learns first that the page is in front, then recovery looks for what was
        // missed. Catching up isn't awaited, so `show` returns at once.
        modules.session.show()
        void modules.recovery.catchUp()
      },
      /** Ends every timer, player, socket and listener of the modules. */
      release: () => scope.stop(),
    }
  })!
}

export const chatKey: InjectionKey<Chat> = Symbol('chat')
/**
 * Works where Vue's `inject` does, such as in the setup of a component below the provider. Without
 * a provider the result is undefined despite the type, because the assertion checks nothing at run
 * time.
 */
export const useChat = (): Chat => inject(chatKey)!
