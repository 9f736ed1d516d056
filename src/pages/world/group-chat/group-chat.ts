import { inject, onScopeDispose, ref, watch, type InjectionKey } from 'vue'
import { createMessageList } from '@/features/conversation/message-list'
import { userStore } from '@/store/user'
import { createActions } from './messages/actions'
import { createHistory } from './messages/history'
import { createMenu } from './messages/menu'
import type { GroupChatMessage, MessageList } from './messages/message'
import { createPlayback } from './messages/playback'
import { createSelection } from './messages/selection'
import type { Room } from './room'
import { createBackground } from './settings/background'
import { startAutoReplies } from './turns/auto-replies'
import { createComposer } from './turns/composer'
import { createIdle } from './turns/idle'
import { createQuota } from './turns/quota'
import { createShowReplies } from './turns/replies'

export type GroupChat = ReturnType<typeof createGroupChat>

/** The messages of the room that was left last while an answer was due. */
let left: { key: string; list: MessageList } | undefined
const isAwaiting = ({ all }: MessageList) => all.some(({ pending }) => pending)

/** Each module owns its state and receives the modules that it uses. All end with the surrounding scope. */
export function createGroupChat(room: Room) {
  const { sessionId, members } = room
  const inFront = ref(false)
  const isInFront = () => inFront.value
  const isRecording = (): boolean => composer.talk.isRecording
  const isSettingsOpen = ref(false)

  // Whoever comes back before the answer goes on with the same messages, which it changes.
  const key = `${userStore.storageId()}:${room.roomId}`
  const list = left?.key === key && isAwaiting(left.list) ? left.list : createMessageList<GroupChatMessage>()
  const history = createHistory(sessionId, list, members)
  onScopeDispose(() => (left = history.data && isAwaiting(list) ? { key, list } : undefined))
  const quota = createQuota()
  const idle = createIdle(isInFront, isRecording)
  const playback = createPlayback(list, () => inFront.value && !idle.isPaused)
  const showReplies = createShowReplies(list, members, playback)
  const composer = createComposer({ room, list, history, idle, playback, quota, showReplies })
  const actions = createActions({ sessionId, list, history, composer, playback, quota })
  const selection = createSelection(room, list, actions)
  const menu = createMenu(actions, selection, playback)
  const background = createBackground(room, () => (isSettingsOpen.value = false))
  startAutoReplies({
    sessionId,
    composer,
    playback,
    quota,
    showReplies,
    isInFront,
    isSuspended: () => idle.isPaused || menu.isOpen || !!selection.purpose || actions.isChangingTurn,
  })

  function interrupt() {
    menu.isOpen = isSettingsOpen.value = false
    playback.stop()
  }
  watch(
    () => idle.isPaused,
    isPaused => isPaused && interrupt(),
  )

  function show() {
    inFront.value = true
    void history.catchUp()
    void background.checkMembership()
    // The user may come back with a new membership, or on a new day.
    if (quota.isEmpty) void quota.fetchQuota()
    else idle.start()
  }
  watch(
    () => quota.isEmpty,
    isEmpty => isEmpty || idle.start(),
  )

  function hide() {
    inFront.value = false
    idle.stop()
    interrupt()
    selection.exitSelectionMode()
  }
  onScopeDispose(hide)

  return {
    room,
    list,
    history,
    quota,
    idle,
    playback,
    composer,
    actions,
    selection,
    menu,
    background,
    isSettingsOpen,
    show,
    hide,
  }
}

export const groupChatKey: InjectionKey<GroupChat> = Symbol('group chat')
export const useGroupChat = (): GroupChat => inject(groupChatKey)!
