import { computed, proxyRefs, ref, watch } from 'vue'
import { api } from '@/api'
import { failureText } from '@/api/http'
import { openPage } from '@/shell/pages'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { useTimer } from '@/utils/async/timer'
import { percentLeft, timeToMidnight, type Shortage } from './allowance'
import type { Trial } from './trial'

/** The way on when something is used up. */
interface Prompt {
  title: string
  text: string
  button: string
  go(): void
}

export type Quota = ReturnType<typeof createQuota>

/**
 * How far the user may talk today. Free characters come first; when they are used up, tiles carry the chat on, if
 * this doll may spend them. The service counts; the page knows when not to ask, and shows the way on.
 */
export function createQuota(agentId: string, trial: Trial) {
  /** Percent of the day's free characters. */
  const quotaRemaining = ref(100)
  const tileConsumeEnabled = ref(false)
  const tileSwitchSaving = ref(false)
  /** Unknown until it was asked for. */
  const tileBalance = ref<number>()
  const tileTodayUsed = ref(0)
  /** The service wants more tiles than there are. */
  const tileBlocked = ref(false)
  const tileSheet = ref<'enable' | 'recharge'>()
  /** The service's words for "no more pictures today". */
  const pictureShortage = ref('')
  let hasAutoOpenedSheet = false

  const quotaState = computed<'normal' | 'warn' | 'empty'>(() => {
    if (!quotaRemaining.value) return 'empty'
    return quotaRemaining.value <= 20 ? 'warn' : 'normal'
  })
  /** What is missing: tiles, the leave to spend them, or another day. */
  const blockedBy = computed<'tiles' | 'consent' | 'day' | undefined>(() => {
    if (tileBlocked.value) return 'tiles'
    if (quotaState.value !== 'empty') return undefined
    if (trial.trial) return 'day'
    if (!tileConsumeEnabled.value) return 'consent'
    return tileBalance.value === 0 ? 'tiles' : undefined
  })
  const chatBlocked = computed<boolean>(() => !!blockedBy.value)
  /** Nothing can be said, also since a trial is over; every sender asks. */
  const isClosed = computed<boolean>(() => chatBlocked.value || trial.trialEnded)
  const waitsForMidnight = computed<boolean>(() => blockedBy.value === 'day' || blockedBy.value === 'consent')

  // The free characters come back at midnight.
  const now = ref(new Date())
  const ticking = useTimer()
  function tick() {
    const day = now.value.getDate()
    now.value = new Date()
    if (day !== now.value.getDate()) void fetchQuota()
    if (chatBlocked.value) ticking.start(30_000, tick)
  }
  watch(chatBlocked, blocked => blocked && tick())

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
      return // the last numbers stay
    }
    if (quotaRemaining.value) tileBlocked.value = false
    else if (tileConsumeEnabled.value) await fetchTileStatus()
  }

  async function fetchTileStatus() {
    if (trial.trial) return
    try {
      const { data } = await api.wa.getBalance()
      tileBalance.value = Math.max(0, Number(data?.balance) || 0)
      tileTodayUsed.value = Math.max(0, Number(data?.todayUsed) || 0)
      if (tileBalance.value) tileBlocked.value = false
    } catch {
      // the last numbers stay
    }
  }

  /** The page is on screen (again): the user may have paid meanwhile, or slept. */
  function refresh() {
    now.value = new Date()
    void fetchQuota()
    void fetchTileStatus()
  }

  /** The service carries the chat on no longer. */
  function runOut(shortage: Shortage) {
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

  /** Whether this doll may spend tiles. */
  async function setTileConsume(enabled: boolean) {
    if (tileSwitchSaving.value || trial.trial) return
    tileSwitchSaving.value = true
    try {
      await api.agent.updateTileConsume(agentId, enabled)
      tileConsumeEnabled.value = enabled
      if (enabled) void fetchTileStatus()
    } catch (error) {
      showToast(failureText(error, t('story.tileSaveFail')))
    } finally {
      tileSwitchSaving.value = false
    }
  }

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
    waitsForMidnight,
    resetTextShort,
    blockedText,
    blockedHoldText,
    prompt,
    fetchQuota,
    fetchTileStatus,
    refresh,
    runOut,
    openTileSheet,
    setTileConsume,
    enableTileConsume,
  })
}
