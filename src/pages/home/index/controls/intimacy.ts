import { computed, proxyRefs, reactive, ref, shallowRef, watch } from 'vue'
import type { StageNames } from '@/api/modules/growth'
import { daysTogether, growthStage, stageNameOf, type GrowthStage } from '@/features/growth/stage'
import { moodDotStyle } from '@/features/growth/styles'
import { readStorage, removeStorage, writeStorage } from '@/platform/storage'
import { onPageRefresh, onPageStale } from '@/shell/pages'
import { userStore } from '@/store/user'
import {
  fetchGrowthBadge,
  fetchGrowthStageNames,
  fetchGrowthTimeline,
  loadGrowthSummary,
} from '@/features/growth/summary'
import type { Deck } from '../deck/deck'

interface Intimacy {
  days: number
  stage: GrowthStage
}

/** The card's position, as fractions of the middle area's width and height. */
export interface CardPlace {
  x: number
  y: number
}

/** Validates a stored position; undefined means the default corner. */
export function readCardPlace(stored: unknown): CardPlace | undefined {
  const { x, y } = (stored ?? {}) as CardPlace
  return [x, y].every(part => Number.isFinite(part) && part >= 0 && part <= 0.95) ? { x, y } : undefined
}

const placeKey = () => `homeInfoCardPos:${userStore.storageId()}`

/** The state of the card that shows the relationship with the current doll. */
export function createIntimacy(deck: Deck) {
  /** By doll; null when the service has not answered. */
  const known = reactive<Record<string, Intimacy | null>>({})
  const stageNames = shallowRef<StageNames | null>()
  const place = ref<CardPlace>()
  /** The dolls that need no request: theirs runs or has been answered. */
  const requested = new Set<string>()

  async function load(agentId?: string) {
    if (!agentId || !userStore.isLoggedIn() || requested.has(agentId)) return
    requested.add(agentId)
    if (!stageNames.value)
      fetchGrowthStageNames().then(
        names => (stageNames.value = names),
        () => {},
      )
    const [summary, badge, timeline] = await Promise.all([
      loadGrowthSummary(agentId).catch(() => null),
      fetchGrowthBadge(agentId).catch(() => null),
      fetchGrowthTimeline(agentId).catch(() => []),
    ])
    if (!summary && !badge) {
      known[agentId] ??= null
      requested.delete(agentId)
      return
    }
    const days = daysTogether(summary?.summary, badge)
    known[agentId] = { days, stage: growthStage(badge, days, timeline, summary?.milestones) }
  }
  const loadCurrent = () => load(deck.current?.agentId)
  watch(() => deck.current?.agentId, load, { immediate: true })
  onPageStale(() => requested.clear())
  onPageRefresh(loadCurrent) // again after a failure

  const current = computed(() => known[deck.current?.agentId ?? ''])

  return proxyRefs({
    current,
    place,
    stageName: computed(() => stageNameOf(current.value?.stage.key ?? '', stageNames.value)),
    heartColor: computed(() => {
      const { line } = current.value?.stage ?? {}
      return line ? moodDotStyle(line).dot : '#DE8F8F'
    }),
    loadPlace: () => void (place.value = readCardPlace(readStorage(placeKey()))),
    savePlace: () => (place.value ? writeStorage(placeKey(), place.value) : removeStorage(placeKey())),
  })
}
