import { proxyRefs, ref } from 'vue'
import { api } from '@/api'
import { sameId } from '@/features/vault/model/item'
import { readStorage, removeStorage, writeStorage } from '@/platform/storage'
import { askAction, askConfirm } from '@/shell/dialogs'
import { withLoading } from '@/shell/loading'
import { showToast } from '@/shell/toast'
import { userStore } from '@/store/user'
import { t } from '@/texts'
import { succeeds } from '@/utils/app/failure'
import { useLoader } from '@/utils/async/loader'
import { chooseImageWithPermission } from '@/utils/media/choose-image'

/** The band's picture, kept by the service and cached on the device. A doll without one shows the vault's. */
export function useCover(dollId?: string) {
  const vaultKey = `vaultCoverImage:${userStore.storageId()}`
  const ownKey = dollId ? `${vaultKey}:doll:${dollId}` : vaultKey
  const dollItemId = Number(dollId ?? 0)
  const path = ref('')

  const read = (key: string) => String(readStorage(key) ?? '')
  const showCached = () => (path.value = read(ownKey) || read(vaultKey))
  /** Set once the key has held the service's cover. */
  const syncedKey = (key: string) => `${key}:synced`
  function cache(key: string, image: string) {
    if (image) writeStorage(key, image)
    else removeStorage(key)
    writeStorage(syncedKey(key), true)
    showCached()
  }

  const sync = useLoader(async () => (await api.vault.covers()).data, {
    onData(covers) {
      const imageOf = (id: string) => covers.find(cover => sameId(cover.dollItemId ?? 0, id))?.image ?? ''
      const own = imageOf(dollId ?? '0')
      if (!own && read(ownKey) && !readStorage(syncedKey(ownKey))) {
        // Older versions kept the cover on the device only. Any other has been removed on another device.
        api.vault.setCover({ dollItemId, image: read(ownKey) }).catch(() => {})
        return
      }
      cache(vaultKey, imageOf('0'))
      cache(ownKey, own)
    },
  })

  function load() {
    showCached()
    void sync.load()
  }

  async function save(image: string) {
    sync.cancel() // its response would be older than this change
    await api.vault.setCover({ dollItemId, image })
    cache(ownKey, image)
  }

  async function choose() {
    const [file] = await chooseImageWithPermission()
    if (!file) return
    const upload = withLoading(t('vault.overview.uploadingBg'), api.vault.uploadImage(file).then(save))
    if (await succeeds(upload, t('vault.overview.bgUploadFailed')))
      showToast(t('vault.overview.bgUpdated'), { icon: 'success' })
  }

  async function reset() {
    const confirmed = await askConfirm({
      title: t(dollId ? 'vault.overview.resetDollTitle' : 'vault.overview.resetBgTitle'),
      content: t(dollId ? 'vault.overview.resetDollTip' : 'vault.overview.resetBgTip'),
      tone: 'warning',
    })
    if (!confirmed) return
    if (await succeeds(withLoading(t('vault.toast.saving'), save('')), t('vault.toast.opFailed')))
      showToast(t(dollId ? 'vault.overview.usedVaultBg' : 'vault.overview.resetDone'))
  }

  async function openSetting() {
    if (!read(ownKey)) return choose()
    const resetText = t(dollId ? 'vault.overview.useVaultBg' : 'vault.overview.resetBg')
    const index = await askAction({
      items: [t('vault.overview.changeBg'), { text: resetText, tone: 'danger' }],
    })
    if (index >= 0) await (index ? reset() : choose())
  }

  return proxyRefs({ path, load, openSetting })
}
export type Cover = ReturnType<typeof useCover>
