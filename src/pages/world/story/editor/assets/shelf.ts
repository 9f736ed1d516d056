/*
 * Keeps a story's list of uploaded pictures and adds to it. The list loads as soon as the story
 * has an id and again after each successful upload, so the server's answer is what fills `assets`.
 */
import { computed, proxyRefs, ref, watch } from 'vue'
import { api } from '@/api'
import type { Id } from '@/api/call'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { succeeds } from '@/utils/app/failure'
import { exclusive } from '@/utils/async/exclusive'
import { useLoader } from '@/utils/async/loader'
import { readList } from '@/utils/format/values'
import { chooseImageWithPermission } from '@/utils/media/choose-image'

export const assetMax = 5
/**
 * 2,097,152 bytes. A file of exactly this size still passes, since the check uses `>`.
 */
const maxBytes = 2 * 1024 * 1024

export type AssetShelf = ReturnType<typeof useAssetShelf>

/** A story's uploaded pictures, for its maps and its theme. A story needs an id to have any. */
export function useAssetShelf(storyId: () => Id | undefined) {
  // The `!` relies on the watch below, which does not load before there is an id.
  const list = useLoader(() => api.story.assets(storyId()!))
  const assets = computed(() => readList(list.data).slice(0, assetMax))
  watch(storyId, id => id && void list.load(), { immediate: true })

  const uploading = ref(false)
  const isSaved = computed(() => !!storyId())
  const canUpload = computed(() => isSaved.value && assets.value.length < assetMax && !uploading.value)

  const send = exclusive(uploading, async (file: File) => {
    const upload = api.story.uploadAsset(file, storyId())
    if (await succeeds(upload, t('story.cardUsage.uploadFailed'))) void list.load()
  })

  async function upload() {
    // `file` is undefined when no picture was chosen, and then neither branch runs.
    const file = (await chooseImageWithPermission()).at(0)
    if (file && file.size > maxBytes) showToast(t('story.cardUsage.imageTooLarge'))
    else if (file) await send(file)
  }

  return proxyRefs({ assets, uploading, isSaved, canUpload, upload })
}
