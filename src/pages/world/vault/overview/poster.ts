import { computed, proxyRefs, ref, type Ref } from 'vue'
import { api } from '@/api'
import { ownerNickname } from '@/features/poster/poster'
import type { VaultPosterData } from '@/features/poster/vault-poster'
import type { VaultItem } from '@/features/vault/model/item'
import { vaultCategoryLabel, vaultStatusLabel } from '@/features/vault/model/options'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { appTheme } from '@/utils/app/theme'
import { useLoader } from '@/utils/async/loader'

interface PosterSources {
  dollId?: string
  doll: Ref<VaultItem | undefined>
  count: () => number
  shownItems: () => VaultItem[]
  coverPath: () => string
}

/** The sheet opens at once and draws again when the link arrives. */
export function useVaultShare({ dollId, doll, count, shownItems, coverPath }: PosterSources) {
  const open = ref(false)
  const link = useLoader(
    async () =>
      (await api.share.shareVault({ theme: appTheme.value, dollItemId: dollId ? Number(dollId) : undefined }))
        .data,
    { onError: error => showFailure(error, t('vault.overview.shareFailed')) },
  )

  function show() {
    open.value = true
    if (link.loading) return
    link.data = undefined
    void link.load()
  }

  const poster = computed((): VaultPosterData => {
    const items = shownItems()
    const hero = coverPath() ? undefined : items.find(({ coverImage }) => coverImage)
    return {
      type: 'vault',
      title: t('shareSheet.namedVaultTitle', { name: doll.value?.name ?? ownerNickname() }),
      count: count(),
      heroImage: hero?.coverImage ?? coverPath(),
      heroName: (hero ?? doll.value)?.name,
      heroMeta: hero && [vaultCategoryLabel(hero.cat), vaultStatusLabel(hero.st)].filter(Boolean).join(' · '),
      items: items.slice(0, 6).map(({ name, cat, coverImage }) => ({ name, cat, img: coverImage })),
    }
  })

  return proxyRefs({ open, link, poster, show })
}
