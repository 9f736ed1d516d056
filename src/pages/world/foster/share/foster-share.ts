import { useObjectUrl } from '@vueuse/core'
import { computed, getCurrentScope, proxyRefs, ref, shallowRef } from 'vue'
import { api } from '@/api'
import { unlessRefused } from '@/api/errors'
import type { ChatShareMessage } from '@/features/conversation/share-stash'
import type { FosterMessage } from '@/features/foster/foster'
import { cachePoster } from '@/features/share/poster-cache'
import { saveWithToast } from '@/features/share/share-to'
import { withLoading } from '@/shell/loading'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { appTheme } from '@/utils/app/theme'
import { exclusive } from '@/utils/async/exclusive'
import { useLoader } from '@/utils/async/loader'
import { firstCharacters, shorten } from '@/utils/format/text'
import { isOn } from '@/utils/format/values'
import { isDefaultAvatar, ossImageUrl } from '@/utils/media/images'
import { shareQrFile, shareQrImageUrl } from '@/utils/media/qr'
import { drawCard, type FosterCard } from './foster-card'
import { createFosterLink } from './foster-link'

interface SharedDoll {
  agentId: string
  /** A notice opens the page with the id alone. */
  agentName?: string
  /** A URL or an object path. */
  agentAvatar?: string
  /** Chosen in the chat. They have no ids, so only the card shows them, not the link. */
  messages: ChatShareMessage[]
}

const toFosterMessage = ({ role, type, text }: ChatShareMessage): FosterMessage => ({
  role,
  text:
    text.trim() ||
    (type === 'image' ? t('foster.imageMessage') : type === 'voice' ? t('foster.voiceMessage') : ''),
})

/** The public detail; the doll's configuration fills in for a private doll or a missing persona. Never rejects. */
async function fetchDetail(agentId: string) {
  const detail = (await api.varIvazu.agentInfo(agentId).catch(() => null))?.data
  const persona = detail?.systemPrompt?.trim()
  const config = persona ? null : (await api.agent.getDeviceConfig(agentId).catch(() => null))?.data
  const { agentName, agentLogo, agentImages } = { ...config, ...detail }
  const tags = Array.isArray(detail?.tags) ? detail.tags : (detail?.tags ?? '').split(/[,，、]/)
  return {
    name: agentName,
    picture: agentLogo || agentImages?.[0],
    tags: tags
      .map(tag => tag?.trim())
      .filter(Boolean)
      .slice(0, 4),
    intro: firstCharacters(persona || config?.systemPrompt?.trim() || '', 160),
  }
}

/** What the owner shares of a doll, and the two ways of sharing it: the card and the link. */
export function createFosterShare({ agentId, agentName, agentAvatar, messages }: SharedDoll) {
  const scope = getCurrentScope()!
  const includeIntro = ref(true)
  const includeChat = ref(true)
  const chatMessages = shallowRef<(FosterMessage & { id?: string })[]>(messages.map(toFosterMessage))
  const pickedChatIds = computed(() => chatMessages.value.flatMap(({ id }) => id ?? []))
  const shareVisible = ref(false)

  const detail = useLoader(() => fetchDetail(agentId))
  const state = useLoader(() => api.foster.state(agentId))
  const { shareUrl, ensureShare } = createFosterLink(() => ({
    agentId,
    includeIntro: includeIntro.value,
    includeChat: includeChat.value,
    chatMessageIds: includeChat.value ? pickedChatIds.value : [],
  }))

  const card = computed((): FosterCard => ({
    theme: appTheme.value,
    name: agentName || detail.data?.name || t('chat.defaultName'),
    tags: detail.data?.tags ?? [],
    intro: includeIntro.value ? (detail.data?.intro ?? '') : '',
    messages: includeChat.value ? chatMessages.value : [],
    link: shareUrl.value,
    coverUrl: ossImageUrl(agentAvatar && !isDefaultAvatar(agentAvatar) ? agentAvatar : detail.data?.picture),
    qrUrl: shareQrImageUrl(shareUrl.value, 220),
  }))

  // Every visit makes a new link, and the browser's cache would keep the picture of each data URL.
  const qrFileUrl = useObjectUrl(() => shareQrFile(shareUrl.value))

  let detailLoaded: Promise<void> | undefined
  const drawCached = cachePoster(drawCard)

  /** A keyboard can change the choice while its link is being made. */
  async function ensureCurrentLink() {
    while (!shareUrl.value) await ensureShare()
  }

  async function ensureCardImage() {
    await detailLoaded
    // Another user's doll has no link. Its card is drawn with an empty QR square.
    await unlessRefused(ensureCurrentLink())
    return drawCached(card.value)
  }

  /** One action at a time. */
  const run = exclusive(async (action: () => Promise<void>, failedText: string) => {
    try {
      await action()
    } catch (error) {
      if (scope.active) showFailure(error, failedText)
    }
  })

  async function saveCard() {
    const file = await withLoading(t('foster.generating'), ensureCardImage())
    if (scope.active) await saveWithToast(file, { saved: t('foster.saved'), failed: t('foster.saveFailed') })
  }

  async function openShareSheet() {
    if (!shareUrl.value) await withLoading(t('foster.generating'), ensureCurrentLink())
    shareVisible.value = true
  }

  return proxyRefs({
    includeIntro,
    includeChat,
    pickedChatIds,
    shareVisible,
    card,
    shownQrUrl: computed(() => qrFileUrl.value ?? card.value.qrUrl),
    isDetailLoaded: computed(() => !!detail.data),
    isFosterCopy: computed(() => isOn(state.data?.data?.fostered)),
    shareSummary: computed(() => shorten(card.value.intro, 46)),
    load() {
      detailLoaded = detail.load()
      void state.load()
      ensureShare().catch(() => {}) // saving and sharing ask again, and report a failure
    },
    pickMessages(picks: typeof chatMessages.value) {
      chatMessages.value = picks
      if (picks.length) includeChat.value = true
    },
    onSaveImage: () => run(saveCard, t('foster.saveFailed')),
    onShareFriend: () => run(openShareSheet, t('foster.shareFailed')),
  })
}
