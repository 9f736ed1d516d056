import { shallowRef } from 'vue'
import { api } from '@/api'
import type { PinType } from '@/api/modules/pin'
import { readStorage, writeStorage } from '@/platform/storage'
import { showToast } from '@/shell/toast'
import { userStore } from '@/store/user'
import { t } from '@/texts'
import { createOptimistic } from '@/utils/async/optimistic'

const textList = (value: unknown): string[] => (Array.isArray(value) ? value.map(String) : [])

/** The signed-in user's pins of one type, kept by the service and cached under `storageName`. `texts` are keys. */
export function createPins(
  bizType: PinType,
  storageName: string,
  texts: { pinned: string; unpinned: string; failed: string },
) {
  const storageKey = () => `${storageName}:${userStore.storageId()}`
  /** The latest pin first. */
  const ids = shallowRef<string[]>([])
  /** Counts the user's changes: an older response must not undo them. */
  let changes = 0
  /** The value is the index among the pins, or -1. */
  const changePin = createOptimistic<number>()

  function keep(next: string[]) {
    ids.value = next
    writeStorage(storageKey(), next)
  }

  /** Shows the cached pins at once and the service's as soon as they arrive. */
  async function load() {
    const key = storageKey()
    const before = changes
    ids.value = textList(readStorage(key))
    if (!userStore.isLoggedIn()) return
    try {
      const { data } = await api.pin.list(bizType)
      if (key === storageKey() && before === changes) keep(textList(data))
    } catch {
      // The cached pins stay.
    }
  }

  async function toggle(bizId: string) {
    const key = storageKey()
    const place = ids.value.indexOf(bizId)
    const pinned = place < 0
    changes++
    showToast(t(pinned ? texts.pinned : texts.unpinned))
    try {
      await changePin(`${key}:${bizId}`, {
        from: place,
        to: pinned ? 0 : -1,
        show(index) {
          if (key !== storageKey()) return
          const next = ids.value.filter(id => id !== bizId)
          if (index >= 0) next.splice(index, 0, bizId)
          keep(next)
        },
        async save() {
          if (key === storageKey()) await api.pin.set({ bizType, bizId, pinned })
        },
      })
    } catch {
      showToast(t(texts.failed), { icon: 'error' })
    }
  }

  /** Unpins something that was deleted, without a message. */
  function forget(bizId: string) {
    if (!ids.value.includes(bizId)) return
    keep(ids.value.filter(id => id !== bizId))
    api.pin.set({ bizType, bizId, pinned: false }).catch(() => {})
  }

  return { ids, load, toggle, forget }
}
