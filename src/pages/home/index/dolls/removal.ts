import { computed, proxyRefs, ref } from 'vue'
import { api } from '@/api'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { succeeds } from '@/utils/app/failure'
import { forgetDollPin } from '@/features/doll/doll-pins'
import { exclusive } from '@/utils/async/exclusive'
import { ensureDeleted } from '@/utils/async/write'
import type { Deck, DeckDoll } from '../deck/deck'

/** HTML shows any run of white space as one space, and none at the ends. */
const asDisplayed = (name: string) => name.replace(/\s+/g, ' ').trim()

/** Deletes a doll after the user has typed its name. */
export function createRemoval(deck: Deck, forget: (agentId: string) => void) {
  const doll = ref<DeckDoll>()
  const typed = ref('')
  const busy = ref(false)
  const matches = computed(
    () => !!doll.value && [doll.value.name, asDisplayed(doll.value.name)].includes(typed.value),
  )

  return proxyRefs({
    doll,
    typed,
    busy,
    matches,
    ask(wanted: DeckDoll) {
      if (!wanted.canDelete) return showToast(t('home.deleteDollCannot'))
      typed.value = ''
      doll.value = wanted
    },
    close() {
      if (!busy.value) doll.value = undefined
    },
    confirm: exclusive(busy, async () => {
      if (!doll.value) return
      if (!matches.value) return showToast(t('home.deleteDollNameMismatch'), { icon: 'error' })
      const { agentId } = doll.value
      const deletion = ensureDeleted(() => api.agent.deleteAgent(agentId))
      if (!(await succeeds(deletion, t('home.deleteFailed')))) return
      doll.value = undefined
      deck.remove(agentId)
      forgetDollPin(agentId)
      forget(agentId)
      showToast(t('home.deleteSuccess'), { icon: 'success' })
    }),
  })
}
