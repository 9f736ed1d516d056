/*
 * Opens the settings drawer and leads from it to other pages and panels. Each link closes the
 * drawer first and then either navigates or hands over to the background, bubble or preferences
 * object, so the drawer is not left open behind its target.
 */
import { proxyRefs, ref } from 'vue'
import { openPage } from '@/shell/pages'
import type { PageTarget } from '@/shell/routes'
import type { DollConfig } from '../doll-config'
import type { Quota } from '../turns/quota'
import type { Preferences } from './preferences'
import type { Background } from '../appearance/background'
import type { BubbleEditor } from '../appearance/bubble-editor'

interface Dependencies {
  agentId: string
  dollConfig: DollConfig
  quota: Quota
  preferences: Preferences
  background: Background
  bubbleEditor: BubbleEditor
}

/** The settings drawer and its links. */
export function createDrawer({
  agentId,
  dollConfig,
  quota,
  preferences,
  background,
  bubbleEditor,
}: Dependencies) {
  const isOpen = ref(false)

  function open() {
    isOpen.value = true
    // Refreshes the quota on each opening; the drawer does not wait for the result.
    void quota.fetchTileStatus()
  }

  function closeAndOpen(...target: PageTarget) {
    isOpen.value = false
    void openPage(...target)
  }

  return proxyRefs({
    isOpen,
    open,
    goChatHistory() {
      // Read at the moment of the click, so the history page gets the current name and avatar.
      const { name: agentName, avatar } = dollConfig
      closeAndOpen('homeCom/chat-history/index', { agentId, agentName, avatar })
    },
    goPersonality: () => closeAndOpen('homeCom/role-config/index', { agentId }),
    goVoicePrint: () => closeAndOpen('pages/voiceprint/index', { agentId }),
    openBackground() {
      isOpen.value = false
      void background.openChatBackgroundSetting()
    },
    openBubbleStyle() {
      // Closes the preferences as well, so neither panel stays open over the editor.
      isOpen.value = preferences.isOpen = false
      bubbleEditor.openBubbleStyle()
    },
    openChatPref() {
      isOpen.value = false
      // The preferences have no open method; their shared flag is the switch.
      preferences.isOpen = true
    },
  })
}
