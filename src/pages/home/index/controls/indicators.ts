/*
 * Supplies the numbers and flags behind three badges. Device counts are stored by doll, so
 * returning to a doll shows its count without a new request. The watcher fetches a count that is
 * missing, and `refresh` renews it together with the vault and the calendar.
 */
import { computed, proxyRefs, reactive, ref, watch } from 'vue'
import { api } from '@/api'
import { countDueSoonItems, deadlineOf } from '@/features/vault/model/deadline'
import { userStore } from '@/store/user'
import type { Deck } from '../deck/deck'

/** The badges: vault items that are due, an upcoming event, the current doll's devices. */
export function createIndicators(deck: Deck) {
  const vaultDue = ref(0)
  const eventAhead = ref(false)
  const deviceCounts = reactive<Record<string, number>>({})
  const pending = new Set<string>()

  async function loadDeviceCount(again: boolean) {
    // Held for the whole request, so a late answer is stored under its own doll even if the deck
    // has moved on.
    const agentId = deck.current?.agentId
    if (!agentId || !userStore.isLoggedIn() || pending.has(agentId) || (agentId in deviceCounts && !again))
      return
    pending.add(agentId)
    try {
      const { data } = await api.device.getAgentBindDevices(agentId)
      deviceCounts[agentId] = Array.isArray(data) ? data.length : 0
    } catch {
      // Keep the last known count.
    }
    // Reached after a failure too, or this doll's count could never be requested again.
    pending.delete(agentId)
  }
  watch(
    () => deck.current?.agentId,
    () => loadDeviceCount(false),
    { immediate: true },
  )

  return proxyRefs({
    vaultDue,
    eventAhead,
    deviceCount: computed(() => deviceCounts[deck.current?.agentId ?? ''] ?? 0),
    refresh() {
      if (!userStore.isLoggedIn()) return
      void loadDeviceCount(true)
      // Unlike the device count, these two badges are cleared when their request fails.
      api.vault.items().then(
        ({ data }) => (vaultDue.value = countDueSoonItems(data.map(deadlineOf))),
        () => (vaultDue.value = 0),
      )
      api.wacal.upcoming(1).then(
        ({ data }) => (eventAhead.value = Array.isArray(data) && data.length > 0),
        () => (eventAhead.value = false),
      )
    },
  })
}
