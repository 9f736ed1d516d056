/*
 * Holds what is known of the doll and loads the rest from the service. The name and avatar start
 * from the page's query, so they can be shown before the request ends. `fetchChatConfig` also
 * passes on values that belong to the quota, the background and the bubble editor, each only if it
 * hasn't changed since the request began. `startCall` hands the current values to the call page.
 */
import { computed, proxyRefs, ref } from 'vue'
import { api } from '@/api'
import { isVoiceCallSupported } from '@/platform/voice-call'
import { openPage } from '@/shell/pages'
import type { PageQuery } from '@/shell/routes'
import { t } from '@/texts'
import { isDefaultAvatar, ossImageUrl } from '@/utils/media/images'
import { agentHasLive2d } from '@/features/live2d/live2d-config'
import type { Quota } from './turns/quota'
import type { Background } from './appearance/background'
import type { BubbleEditor } from './appearance/bubble-editor'

interface Dependencies {
  agentId: string
  options: PageQuery<'pages/world/chat/index'>
  quota: Quota
  background: Background
  bubbleEditor: BubbleEditor
}

export type DollConfig = ReturnType<typeof createDollConfig>

/** The doll's name, avatar and chat configuration. */
export function createDollConfig({ agentId, options, quota, background, bubbleEditor }: Dependencies) {
  const name = ref(options.agentName ?? '')
  const avatar = ref(ossImageUrl(options.avatar))
  const live2d = ref(false)
  const hasAgentAvatar = computed<boolean>(() => !!avatar.value && !isDefaultAvatar(avatar.value))

  /**
   * The name and avatar from the page's query take precedence, unless the doll has been edited since. What the user
   * changes during the request stays.
   */
  async function fetchChatConfig({ edited = false } = {}) {
    // These three are remembered before the request and compared after it. A difference means that
    // someone changed the value meanwhile, and the older answer must not overwrite it.
    const { style } = bubbleEditor
    const { path } = background
    const { tileConsumeEnabled } = quota
    const data = await api.agent.getAgentChatConfig(agentId).then(
      reply => reply.data,
      () => undefined, // the chat works without it
    )
    if (!data) return
    // Cleared only once data has arrived, so a failed request keeps the old name and avatar. Being
    // empty, both are then filled by the `||=` lines below.
    if (edited) name.value = avatar.value = ''
    name.value ||= data.agentName ?? ''
    avatar.value ||= ossImageUrl(data.agentLogo)
    live2d.value = agentHasLive2d(data)
    // The flag counts as on for 1, "1" or true. A missing field gives NaN and so turns it off.
    if (quota.tileConsumeEnabled === tileConsumeEnabled)
      quota.tileConsumeEnabled = Number(data.tileConsumeEnabled) === 1
    if (background.path === path) background.path = data.chatBackgroundUrl ?? ''
    if (bubbleEditor.style === style) bubbleEditor.applyBubbleStyleValue(data.chatBubbleStyle)
  }

  const startCall = () =>
    openPage('pages/world/call/index', {
      agentId,
      agentName: name.value,
      avatar: avatar.value,
      live2d: live2d.value ? 1 : 0,
    })

  return proxyRefs({
    /** Empty until known. */
    name,
    avatar,
    hasAgentAvatar,
    agentName: computed<string>(() => name.value || t('chat.defaultName')),
    callSupported: isVoiceCallSupported(),
    fetchChatConfig,
    startCall,
  })
}
