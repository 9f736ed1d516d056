import { shallowRef } from 'vue'
import { api } from '@/api'
import { readStorage, writeStorage } from '@/platform/storage'
import { showToast } from '@/shell/toast'
import { userStore } from '@/store/user'
import { t } from '@/texts'
import { createOptimistic } from '@/utils/async/optimistic'

const bizType = 'home_agent'
const storageKey = () => `homeDollPinned:${userStore.storageId()}`
const textList = (value: unknown): string[] => (Array.isArray(value) ? value.map(String) : [])

/** The signed-in user's pinned dolls, the latest pin first. */
export const pinnedAgentIds = shallowRef<string[]>([])

/** Counts local changes, so that an older response cannot undo them. */
let changes = 0
/** The value is a doll's index among the pins, or -1. */
const changePin = createOptimistic<number>()

function keep(ids: string[]) {
  pinnedAgentIds.value = ids
  writeStorage(storageKey(), ids)
}

/** Shows the stored pins at once, then the service's. */
export async function loadDollPins() {
  const key = storageKey()
  const before = changes
  pinnedAgentIds.value = textList(readStorage(key))
  if (!userStore.isLoggedIn()) return
  try {
    const { data } = await api.pin.list(bizType)
    if (key === storageKey() && before === changes) keep(textList(data))
  } catch {
    // Keep the stored pins.
  }
}

export async function toggleDollPin(agentId: string) {
  const key = storageKey()
  const place = pinnedAgentIds.value.indexOf(agentId)
  const pinned = place < 0
  changes++
  showToast(t(pinned ? 'home.pinned' : 'home.unpinned'))
  try {
    await changePin(`${key}:${agentId}`, {
      from: place,
      to: pinned ? 0 : -1,
      show(index) {
        if (key !== storageKey()) return
        const ids = pinnedAgentIds.value.filter(id => id !== agentId)
        if (index >= 0) ids.splice(index, 0, agentId)
        keep(ids)
      },
      async save() {
        if (key === storageKey()) await api.pin.set({ bizType, bizId: agentId, pinned })
      },
    })
  } catch {
    showToast(t('home.pinFailed'), { icon: 'error' })
  }
}

/** Removes a deleted doll's pin; a failure of the request is ignored. */
export function forgetDollPin(agentId: string) {
  if (!pinnedAgentIds.value.includes(agentId)) return
  keep(pinnedAgentIds.value.filter(id => id !== agentId))
  api.pin.set({ bizType, bizId: agentId, pinned: false }).catch(() => {})
}
