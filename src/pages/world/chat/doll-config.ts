import { computed, proxyRefs, ref } from 'vue'
import { api } from '@/api'
import { isVoiceCallSupported } from '@/platform/voice-call'
import { openPage } from '@/shell/pages'
import type { PageQuery } from '@/shell/routes'
import { t } from '@/texts'
import { isDefaultAvatar, ossImageUrl } from '@/utils/media/images'
import { agentHasLive2d } from '@/features/live2d/live2d-config'
import type { Chat } from './chat'

/** Who the user talks to. */
export function createDollConfig(
  chat: Pick<Chat, 'agentId' | 'quota' | 'background' | 'bubbleEditor'>,
  options: PageQuery<'pages/world/chat/index'>,
) {
  const name = ref(options.agentName ?? '')
  const avatar = ref(ossImageUrl(options.avatar))
  const live2d = ref(false)
  const hasAgentAvatar = computed<boolean>(() => !!avatar.value && !isDefaultAvatar(avatar.value))

  /** What the page was opened with wins over what the service knows. */
  async function fetchChatConfig() {
    const data = await api.agent.getAgentChatConfig(chat.agentId).then(
      reply => reply.data,
      () => undefined, // the chat works without it
    )
    if (!data) return
    name.value ||= data.agentName ?? ''
    avatar.value ||= ossImageUrl(data.agentLogo)
    live2d.value = agentHasLive2d(data)
    chat.quota.tileConsumeEnabled = Number(data.tileConsumeEnabled) === 1
    chat.background.path = data.chatBackgroundUrl ?? ''
    chat.bubbleEditor.applyBubbleStyleValue(data.chatBubbleStyle)
  }

  const startCall = () =>
    openPage('pages/world/call/index', {
      agentId: chat.agentId,
      agentName: name.value,
      avatar: avatar.value,
      live2d: live2d.value ? 1 : 0,
    })

  return proxyRefs({
    /** Empty while nobody has named the doll. */
    name,
    avatar,
    hasAgentAvatar,
    agentName: computed<string>(() => name.value || t('chat.defaultName')),
    callSupported: isVoiceCallSupported(),
    fetchChatConfig,
    startCall,
  })
}
