import { proxyRefs, ref } from 'vue'
import { openPage } from '@/shell/pages'
import type { PageTarget } from '@/shell/routes'
import type { Chat } from '../chat'

/** The settings of this chat, and the doors to the doll's other pages. */
export function createDrawer(chat: Pick<Chat, 'agentId' | 'dollConfig' | 'quota' | 'preferences'>) {
  const { agentId } = chat
  const isOpen = ref(false)

  function open() {
    isOpen.value = true
    void chat.quota.fetchTileStatus()
  }

  function leaveFor(...target: PageTarget) {
    isOpen.value = false
    void openPage(...target)
  }

  return proxyRefs({
    isOpen,
    open,
    goChatHistory() {
      const { name: agentName, avatar } = chat.dollConfig
      leaveFor('homeCom/chat-history/index', { agentId, agentName, avatar })
    },
    goPersonality: () => leaveFor('homeCom/role-config/index', { agentId }),
    goVoicePrint: () => leaveFor('pages/voiceprint/index', { agentId }),
    openChatPref() {
      isOpen.value = false
      chat.preferences.isOpen = true
    },
  })
}
