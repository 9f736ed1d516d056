import { proxyRefs, ref, shallowRef } from 'vue'
import { api } from '@/api'
import type { StoryPlaySummary } from '@/api/modules/story-reader'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { succeeds } from '@/utils/app/failure'
import { exclusive } from '@/utils/async/exclusive'
import { usePagedList } from '@/utils/async/paged-list'
import { ensureDeleted } from '@/utils/async/write'

/** The play's last text, else its progress if the story has chapters. */
export function storyPreviewText(play: StoryPlaySummary): string {
  const text = (play.lastMessage ?? '').trim().replace(/\s+/g, ' ')
  if (text || play.engine === 'cocreate' || play.engine === 'otome') return text
  if (play.status === 'finished') return t('murmur.storyFinished')
  return t('murmur.storyProgress', {
    no: play.chapterNo || 1,
    count: play.chapterCount || 1,
    percent: play.percent ?? 0,
  })
}

export function createPlays() {
  const list = usePagedList(
    async (page, limit) => ({ items: (await api.story.myPlays({ page, limit }))?.list ?? [] }),
    { key: play => play.playId },
  )
  /** The play whose deletion is being confirmed. */
  const deleteTarget = shallowRef<StoryPlaySummary>()
  const deleting = ref(false)

  const confirmDeletion = exclusive(deleting, async () => {
    const play = deleteTarget.value
    if (!play) return
    const deletion = ensureDeleted(() => api.story.deletePlay(play.playId))
    if (await succeeds(deletion, t('murmur.storyDeleteFailed'))) {
      list.remove(play)
      showToast(t('murmur.storyDeleted'), { icon: 'success' })
    }
    deleteTarget.value = undefined
  })

  return proxyRefs({ list, deleteTarget, deleting, confirmDeletion })
}
