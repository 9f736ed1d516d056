import { computed, markRaw, proxyRefs, ref } from 'vue'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { useLoader } from '@/utils/async/loader'
import { fetchVaultCategories } from './requests'
import { readAfterWrites } from './write-queue'

/** Counts finished loads. Each one lets the pictures on screen replace a failed or expired URL. */
export const vaultLoads = ref(0)

/** A page's main data. It is not deeply reactive, because it can be large: to change it, call `set`. */
export function useVaultLoader<Data extends object>(
  request: () => Promise<Data>,
  onData?: (data: Data) => void,
) {
  const loader = useLoader<Data>(async () => markRaw(await readAfterWrites(request)), {
    onData(data) {
      vaultLoads.value++
      onData?.(data)
    },
    onError() {
      // Without data the page itself says so, and a toast would cover its retry button.
      if (loader.data) showToast(t('vault.toast.loadFailed'), { icon: 'error' })
    },
  })
  return Object.assign(loader, { set: (data: Data) => void (loader.data = markRaw(data)) })
}

/** The user's custom categories. A failed load shows no message and keeps the last list. */
export function useVaultCategories() {
  const loader = useLoader(fetchVaultCategories)
  return proxyRefs({ list: computed(() => loader.data ?? []), load: loader.load })
}
export type VaultCategories = ReturnType<typeof useVaultCategories>
