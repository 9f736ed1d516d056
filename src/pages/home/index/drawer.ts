import { computed, ref } from 'vue'
import { agentIdOf } from '@/features/doll/doll'
import { buildDollPickerItems } from '@/features/doll/picker'
import { pinnedAgentIds } from '@/features/doll/doll-pins'
import { createFosterCounts } from '@/features/doll/foster-counts'
import { ossImageUrl } from '@/utils/media/images'
import type { Deck } from './deck'

/** The drawer that lists all dolls. */
export function createDrawer(deck: Deck) {
  const isOpen = ref(false)
  const fosters = createFosterCounts()
  return {
    isOpen,
    dolls: computed(() =>
      buildDollPickerItems(deck.agents.value, {
        pinnedIds: pinnedAgentIds.value,
        // The logo suits a small round avatar better than the portrait.
        portraits: Object.fromEntries(
          deck.agents.value.map(agent => [
            agentIdOf(agent),
            ossImageUrl(agent.agentLogo || agent.agentAvatar),
          ]),
        ),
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
