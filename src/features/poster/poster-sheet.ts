import { useObjectUrl } from '@vueuse/core'
import { computed, proxyRefs, ref, watch, type Ref } from 'vue'
import { paletteOf } from '@/features/share/poster-palette'
import { saveWithToast, shareTo } from '@/features/share/share-to'
import type { ShareTarget } from '@/platform/share'
import { withLoading } from '@/shell/loading'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { copyWithToast } from '@/utils/app/copy'
import { appTheme } from '@/utils/app/theme'
import { exclusive } from '@/utils/async/exclusive'
import { useLoader } from '@/utils/async/loader'
import { exportDrawing, loadPicture, measureText } from '@/utils/drawing'
import { logoUrl, ownerNickname, prepareQr, readShareRecord, type PosterShareRecord } from './poster'
import { layOutVaultPoster, loadVaultPictures, type VaultPosterData } from './vault-poster'
import { layOutWacalPoster, type WacalPosterData } from './wacal-poster'

export type SharePosterData = VaultPosterData | WacalPosterData

export interface PosterSheetProps {
  poster: SharePosterData
  /** The reply to the share request, once it has arrived. */
  result?: unknown
  /** Title and summary of the link that is shared when no poster can be made. */
  posterTitle?: string
  posterSub?: string
}

async function drawPoster(data: SharePosterData, record: PosterShareRecord, long: boolean): Promise<File> {
  const [qr, logo, pictures] = await Promise.all([
    prepareQr(record),
    loadPicture(logoUrl),
    data.type === 'vault' ? loadVaultPictures(data, long) : [],
  ])
  const context = {
    long,
    qr,
    logo,
    palette: paletteOf(appTheme.value),
    measure: measureText,
    owner: ownerNickname(),
  }
  const drawing =
    data.type === 'vault' ? layOutVaultPoster(data, pictures, context) : layOutWacalPoster(data, context)
  return exportDrawing(drawing, { name: `quenvale-${data.type}`, scale: 3 })
}

export function usePosterSheet(props: PosterSheetProps, open: Ref<boolean>) {
  const long = ref(true)
  const record = computed(() => readShareRecord(props.result))
  const generatingText = computed(() =>
    t(long.value ? 'shareSheet.generatingLong' : 'shareSheet.generatingShort'),
  )

  const preview = useLoader(() => drawPoster(props.poster, record.value, long.value))
  let drawing: Promise<void> | undefined

  function rebuild() {
    preview.cancel()
    preview.data = undefined
    drawing = preview.load()
  }
  // Compared as text: a reload that brings the same content draws nothing again.
  watch(
    () => open.value && JSON.stringify([props.poster, record.value, long.value, appTheme.value]),
    isOpen => isOpen && rebuild(),
    { immediate: true },
  )

  /** Waits for the newest drawing, which has the link if that arrived meanwhile. */
  async function ensurePoster(): Promise<File | undefined> {
    if (preview.failed) rebuild()
    while (preview.loading) await drawing
    return preview.data
  }

  let preparing = false
  async function withPoster(action: (file?: File) => Promise<unknown>) {
    if (preparing) return
    preparing = true
    const file = await withLoading(generatingText.value, ensurePoster())
    preparing = false
    if (open.value) await action(file)
  }

  const save = exclusive(async (file?: File) => {
    if (!file) return showToast(t('shareSheet.generateFallback'), { icon: 'error' })
    await saveWithToast(file, { saved: t('shareSheet.saved'), failed: t('shareSheet.saveFallback') })
  })

  async function share(target: ShareTarget, image?: File) {
    const texts = {
      shared: t('shareSheet.shared'),
      noApp: t('shareSheet.appMissing'),
      failed: t('shareSheet.shareFailed'),
    }
    const title =
      props.posterTitle || t(props.poster.type === 'wacal' ? 'wacal.title' : 'shareSheet.vaultLabel')
    const href = record.value.link
    if (image || href)
      await shareTo(target, image ? { image } : { href, title, summary: props.posterSub ?? '' }, texts)
    else showToast(texts.failed, { icon: 'error' })
  }

  async function copyLink() {
    if (!record.value.link) return
    await copyWithToast(record.value.link, t('shareSheet.linkCopied'))
  }

  return proxyRefs({
    long,
    imageUrl: useObjectUrl(() => preview.data),
    failed: computed(() => preview.failed),
    waitingText: computed(() =>
      record.value.link || record.value.qr ? generatingText.value : t('shareSheet.generatingQr'),
    ),
    copyLink,
    saveImage: () => withPoster(save),
    shareTo: (target: ShareTarget) => withPoster(file => share(target, file)),
  })
}
