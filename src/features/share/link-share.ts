import { useMemoize } from '@vueuse/core'
import { computed, onScopeDispose, proxyRefs, shallowRef, watch, type Ref } from 'vue'
import type { Id } from '@/api/call'
import type { LinkShareRecord } from '@/api/modules/share'
import type { ShareTarget } from '@/platform/share'
import { useAppEvent } from '@/shell/events'
import { withLoading } from '@/shell/loading'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { copyWithToast } from '@/utils/app/copy'
import { appTheme } from '@/utils/app/theme'
import { useLoader } from '@/utils/async/loader'
import { ossImageUrl } from '@/utils/media/images'
import { buildPoster, prepareThumb } from './link-poster'
import { linkShareKinds, type LinkShareType } from './link-share-kinds'
import { cachePoster } from './poster-cache'
import { saveWithToast, shareTo } from './share-to'

export interface LinkShareProps {
  /** "story" unless given. */
  shareType?: LinkShareType
  targetId?: Id
  /** A ready link; with it nothing is requested. */
  link?: string
  /** `title` and `subtitle` win over the service's record, whose cover wins over `cover`. */
  title?: string
  subtitle?: string
  cover?: string
  /** Offers the poster. Only "vaultItem" has the texts for it. */
  allowImage?: boolean
}

export function useLinkShare(props: LinkShareProps, visible: Ref<boolean>) {
  const kind = computed(() => linkShareKinds[props.shareType ?? 'story'])
  const id = computed(() => String(props.targetId ?? '').trim())
  /** One of the kind's texts: "Title" is its `shareTitle`. */
  const tx = (name: string, values?: unknown[]) => t(kind.value.textKey(name), values)

  const record = shallowRef<LinkShareRecord>()
  const loader = useLoader(() => kind.value.request!(id.value, { theme: appTheme.value }), {
    onData: reply => (record.value = reply.data ?? (reply as LinkShareRecord)),
    onError(error) {
      if (visible.value) showFailure(error, tx('Fail'))
    },
  })
  let request: Promise<void> | undefined

  const url = computed(() => props.link || record.value?.url || record.value?.shareUrl || '')
  const name = computed(() => props.title || record.value?.title || t(kind.value.untitled))
  const title = computed(() => tx('LinkTitle', [name.value]))
  const summary = computed(() => props.subtitle || record.value?.summary || tx('LinkSummary'))
  const cover = computed(() => ossImageUrl(record.value?.cover || props.cover))

  /** Requests the record unless there is a link; joins a running request. */
  async function ensureShare() {
    if (url.value || !kind.value.request || !id.value) return
    if (!loader.loading) request = loader.load()
    await request
  }

  watch([kind, id], () => {
    loader.cancel()
    record.value = undefined
  })
  watch([visible, kind, id], () => visible.value && ensureShare(), { immediate: true })

  let isBusy = false
  let isActive = true
  onScopeDispose(() => (isActive = false))
  const isOpen = () => visible.value && isActive
  useAppEvent('app:show', () => (isBusy = false)) // the other app may never report back

  /** An action needs the link and an open sheet, and runs alone. */
  async function withLink(action: () => Promise<void>) {
    if (isBusy) return
    isBusy = true
    try {
      await ensureShare()
      if (url.value && isOpen()) await action()
    } finally {
      isBusy = false
    }
  }

  const thumbnailOf = useMemoize(prepareThumb)

  async function shareLink(target: ShareTarget) {
    const card = { href: url.value, title: title.value, summary: summary.value }
    const texts = { shared: tx('Done'), noApp: tx('NoApp'), failed: tx('Failed') }
    async function thumbnail() {
      const file = await thumbnailOf(cover.value)
      // A slow cover must not open the other app after the user has left.
      if (!isOpen()) throw new DOMException('the sheet was closed', 'AbortError')
      return file
    }
    if (await shareTo(target, { ...card, thumbnail }, texts)) visible.value = false
  }

  const copyLink = () => copyWithToast(url.value, tx('LinkCopied'))

  const drawPoster = cachePoster(buildPoster)
  const posterFile = () =>
    drawPoster({
      theme: appTheme.value,
      url: url.value,
      cover: cover.value,
      brand: tx('CardFrom'),
      name: name.value,
      summary: summary.value,
      scan: tx('ImageScan'),
      tip: tx('ImageTip'),
    })

  async function savePoster() {
    const file = await withLoading(tx('ImageBuilding'), posterFile()).catch(() => undefined)
    if (!file) return showToast(tx('ImageFailed'), { icon: 'error' })
    if (!isOpen()) return
    if (await saveWithToast(file, { saved: tx('ImageSaved'), failed: t('permission.saveFailed') }))
      visible.value = false
  }

  return proxyRefs({
    tx,
    title,
    summary,
    cover,
    hint: computed(() => tx(loader.loading ? 'Building' : url.value ? 'Valid' : 'Fail')),
    shareTo: (target: ShareTarget) => withLink(() => shareLink(target)),
    copyLink: () => withLink(copyLink),
    savePoster: () => withLink(savePoster),
  })
}
