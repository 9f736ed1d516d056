import { proxyRefs, ref } from 'vue'
import { readStorage, writeStorage } from '@/platform/storage'
import { showToast } from '@/shell/toast'
import { userStore } from '@/store/user'
import { t } from '@/texts'
import type { DeckDoll } from './deck'

/** A stored value as a whole percentage; 100 when it is not a number. */
export function normalizeDollOpacity(value: unknown): number {
  const percent = Math.round(Number(value))
  return Number.isFinite(percent) ? Math.max(0, Math.min(100, percent)) : 100
}

const storageKey = () => `homeDollOpacity:${userStore.storageId()}`

/** The user's opacity setting for each portrait. */
export function createOpacity() {
  const map = ref<Record<string, number>>({})
  const editor = ref<{ agentId: string; original: number }>()

  const of = (agentId: string) => map.value[agentId] ?? 100
  const save = () => writeStorage(storageKey(), map.value)

  return proxyRefs({
    of,
    editor,
    load() {
      if (editor.value) return // the value under the slider is newer
      const stored = readStorage(storageKey())
      const entries =
        stored && typeof stored === 'object' && !Array.isArray(stored) ? Object.entries(stored) : []
      map.value = Object.fromEntries(entries.map(([id, value]) => [id, normalizeDollOpacity(value)]))
    },
    open({ agentId }: DeckDoll) {
      editor.value = { agentId, original: of(agentId) }
    },
    /** Previews a value without saving it. */
    set(value: number) {
      if (editor.value) map.value[editor.value.agentId] = normalizeDollOpacity(value)
    },
    cancel() {
      if (editor.value) map.value[editor.value.agentId] = editor.value.original
      editor.value = undefined
    },
    confirm() {
      save()
      editor.value = undefined
      showToast(t('home.opacitySaved'), { icon: 'success' })
    },
    forget(agentId: string) {
      delete map.value[agentId]
      save()
    },
  })
}
