import { computed, ref } from 'vue'
import { buildDollPickerItems, pickerPortraits } from '@/features/doll/picker'
import { pinnedAgentIds } from '@/features/doll/doll-pins'
import { createFosterCounts } from '@/features/doll/foster-counts'
import type { Deck } from '../deck/deck'

/** The drawer that lists all dolls. */
export function createDrawer(deck: Deck) {
  const isOpen = ref(false)
  const fosters = createFosterCounts()
  return {
    isOpen,
    dolls: computed(() =>
      buildDollPickerItems(deck.agents.value, {
        pinnedIds: pinnedAgentIds.value,
        portraits: pickerPortraits(deck.agents.value),
        fosterCounts: fosters.counts,
        currentAgentId: deck.current.value?.agentId,
      }),
    ),
    unread: computed(() => deck.dolls.value.filter(doll => doll.proactiveMessage).length),
    open() {
      isOpen.value = true
      fosters.load(deck.agents.value)
    },
    close: () => void (isOpen.value = false),
  }
}
