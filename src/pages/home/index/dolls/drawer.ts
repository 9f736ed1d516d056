import { computed, proxyRefs, ref } from 'vue'
import { buildDollPickerItems, pickerPortraits } from '@/features/doll/picker'
import { pinnedAgentIds } from '@/features/doll/doll-pins'
import { createFosterCounts } from '@/features/doll/foster-counts'
import type { Deck } from '../deck/deck'

/** The drawer that lists all dolls. */
export function createDrawer(deck: Deck) {
  const isOpen = ref(false)
  const fosters = createFosterCounts()
  return proxyRefs({
    isOpen,
    dolls: computed(() =>
      buildDollPickerItems(deck.agents, {
        pinnedIds: pinnedAgentIds.value,
        portraits: pickerPortraits(deck.agents),
        fosterCounts: fosters.counts,
        currentAgentId: deck.current?.agentId,
      }),
    ),
    unread: computed(() => deck.dolls.filter(doll => doll.proactiveMessage).length),
    open() {
      isOpen.value = true
      fosters.load(deck.agents)
    },
    close: () => void (isOpen.value = false),
  })
}
