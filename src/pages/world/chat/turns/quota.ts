import { computed, proxyRefs, ref } from 'vue'
import { api } from '@/api'
import { percentLeft, useDailyRenewal } from '@/features/conversation/quota'
import { fetchTileBalance } from '@/features/payment/tile-balance'
import { openPage } from '@/shell/pages'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { exclusive } from '@/utils/async/exclusive'
import { timeToMidnight, type Shortage } from './allowance'
import type { Trial } from './trial'

/** The card that explains a used-up quota and offers an action. */
interface Prompt {
  title: string
  text: string
  button: string
  go(): void
}

export type Quota = ReturnType<typeof createQuota>

/**
 * The daily quota and tiles. Free characters are used first, then tiles if this doll may spend them. The service does
 * the counting; this module blocks sending and prompts the user.
 */
export function createQuota(agentId: string, trial: Trial) {
  /** Percent of the day's free characters. */
  const quotaRemaining = ref(100)
  const tileConsumeEnabled = ref(false)
  const tileSwitchSaving = ref(false)
  /** Undefined until loaded. */
  const tileBalance = ref<number>()
  const tileTodayUsed = ref(0)
  /** The service reported too few tiles. */
  const tileBlocked = ref(false)
  const tileSheet = ref<'enable' | 'recharge'>()
  /** The service's message when the picture quota is used up. */
  const pictureShortage = ref('')
  let hasAutoOpenedSheet = false

  const quotaState = computed<'normal' | 'warn' | 'empty'>(() => {
    if (!quotaRemaining.value) return 'empty'
    return quotaRemaining.value <= 20 ? 'warn' : 'normal'
  })
  /** What is missing: tiles, the user's consent to spend them, or the next day's quota. */
  const blockedBy = computed<'tiles' | 'consent' | 'day' | undefined>(() => {
    if (tileBlocked.value) return 'tiles'
    if (quotaState.value !== 'empty') return undefined
    if (trial.trial) return 'day'
    if (!tileConsumeEnabled.value) return 'consent'
    return tileBalance.value === 0 ? 'tiles' : undefined
  })
  const chatBlocked = computed<boolean>(() => !!blockedBy.value)
  /** Sending is impossible: the chat is blocked or the trial has ended. */
  const isClosed = computed<boolean>(() => chatBlocked.value || trial.trialEnded)
  const waitsForMidnight = computed<boolean>(() => blockedBy.value === 'day' || blockedBy.value === 'consent')

  const now = useDailyRenewal(
    () => chatBlocked.value || !!pictureShortage.value,
    () => {
      pictureShortage.value = '' // the service tells only by refusing a picture
      void fetchQuota()
    },
  )
  function resetText(inHours: string, inMinutes: string): string {
    const { h, m } = timeToMidnight(now.value)
    return t(h ? inHours : inMinutes, { h, m })
  }
  const resetTextShort = computed<string>(() =>
    waitsForMidnight.value ? resetText('chat.quotaResetInShort', 'chat.quotaResetInMinutesShort') : '',
  )
  const blockedText = computed<string>(() =>
    t(blockedBy.value === 'tiles' ? 'chat.tileEmpty' : 'chat.quotaExhausted'),
  )
  const blockedHoldText = computed<string>(() =>
    waitsForMidnight.value ? resetText('chat.quotaResetIn', 'chat.quotaResetInMinutes') : blockedText.value,
  )

  const goMember = () => void openPage('pages/member/index')
  const prompt = computed<Prompt | undefined>(() => {
    const join = { button: t('agentQuota.goMember'), go: goMember }
    switch (blockedBy.value) {
      case 'tiles':
        return {
          title: t('story.tileSheetLowTitle'),
          text: t('chat.promptTopUp'),
          button: t('chat.promptGoTopUp'),
          go: () => openTileSheet('recharge'),
        }
      case 'consent':
        return {
          title: t('chat.limitTitle'),
          text: t('chat.promptSpendTiles'),
          button: t('chat.promptGoSpendTiles'),
          go: () => openTileSheet('enable'),
        }
      case 'day':
        return { ...join, title: t('chat.limitTitle'), text: t('chat.promptJoin') }
    }
    if (!pictureShortage.value) return undefined
    return { ...join, title: pictureShortage.value, text: t('chat.promptJoinForPictures') }
  })

  async function fetchQuota() {
    try {
      quotaRemaining.value = percentLeft((await api.member.getUsage()).data ?? {})
    } catch {
      return // keep the last values
    }
    if (quotaRemaining.value) tileBlocked.value = false
    else if (tileConsumeEnabled.value) await fetchTileStatus()
  }

  async function fetchTileStatus() {
    if (trial.trial) return
    try {
      const { balance, todayUsed } = await fetchTileBalance()
      tileBalance.value = balance
      tileTodayUsed.value = todayUsed
    } catch {
      // keep the last values
    }
  }

  /**
   * Call when the page is shown: the user may have paid, or the day may have changed. Only then does a balance count
   * against what the service has reported, or a service that disagrees with itself would be asked without end.
   */
  async function refresh() {
    now.value = new Date()
    pictureShortage.value = ''
    void fetchQuota()
    await fetchTileStatus()
    if (tileBalance.value) tileBlocked.value = false
  }

  /** Blocks the chat after the service reported a shortage. */
  function handleShortage(shortage: Shortage) {
    quotaRemaining.value = 0
    if (shortage === 'TILE_REQUIRED') tileConsumeEnabled.value = false
    if (shortage === 'TILE_EMPTY') tileBlocked.value = true
    if (shortage === 'QUOTA_LIMIT') return
    if (hasAutoOpenedSheet) return void fetchTileStatus()
    hasAutoOpenedSheet = true
    openTileSheet(shortage === 'TILE_REQUIRED' ? 'enable' : 'recharge')
  }

  function openTileSheet(kind: 'enable' | 'recharge') {
    if (trial.trial) return
    tileSheet.value = kind
    void fetchTileStatus()
  }

  /** Sets whether this doll may spend tiles. */
  const setTileConsume = exclusive(tileSwitchSaving, async (enabled: boolean) => {
    if (trial.trial) return
    try {
      await api.agent.updateTileConsume(agentId, enabled)
      tileConsumeEnabled.value = enabled
      if (enabled) void fetchTileStatus()
    } catch (error) {
      showFailure(error, t('story.tileSaveFail'))
    }
  })

  async function enableTileConsume() {
    await setTileConsume(true)
    if (tileConsumeEnabled.value) tileSheet.value = undefined
  }

  return proxyRefs({
    quotaRemaining,
    quotaState,
    tileConsumeEnabled,
    tileSwitchSaving,
    tileBalance,
    tileTodayUsed,
    tileSheet,
    pictureShortage,
    chatBlocked,
    isClosed,
    isUsedUpFor: (type: string) => isClosed.value || (type === 'image' && !!pictureShortage.value),
    waitsForMidnight,
    resetTextShort,
    blockedText,
    blockedHoldText,
    prompt,
    fetchQuota,
    fetchTileStatus,
    refresh,
    handleShortage,
    openTileSheet,
    setTileConsume,
    enableTileConsume,
  })
}
