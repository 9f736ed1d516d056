import { proxyRefs, ref } from 'vue'
import { api } from '@/api'
import type { StoryPlaySummary } from '@/api/modules/story-reader'
import { askConfirm } from '@/shell/dialogs'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { succeeds } from '@/utils/app/failure'
import { exclusive } from '@/utils/async/exclusive'
import { useLoader } from '@/utils/async/loader'
import { toListPage, usePagedList } from '@/utils/async/paged-list'
import { ensureDeleted } from '@/utils/async/write'
import { readList } from '@/utils/format/values'

/** The distinct names of a play's cast dolls; without any, the doll whose library this is. */
export function playDollNames(play: StoryPlaySummary, pageDoll = ''): string[] {
  const listed = readList(play.agentNames ?? play.dollNames)
    .map(doll => (typeof doll === 'string' ? doll : doll?.agentName || doll?.name || '').trim())
    .filter(Boolean)
  const single = [play.agentName, play.dollName, pageDoll].map(name => name?.trim()).find(Boolean)
  return listed.length || !single ? [...new Set(listed)] : [single]
}

export function createLibrary(agentId?: string) {
  const recommended = useLoader(async () => readList((await api.story.library({ agentId }))?.recommended))
  const plays = usePagedList(
    async (page, limit) => toListPage(await api.story.myPlays({ agentId, page, limit })),
    {
      key: play => play.playId,
    },
  )
  const deleting = ref(false)

  const deletePlay = exclusive(deleting, async (play: StoryPlaySummary) => {
    const deletion = ensureDeleted(() => api.story.deletePlay(play.playId))
    if (!(await succeeds(deletion, t('story.playDeleteFailed')))) return
    plays.remove(play)
    showToast(t('story.deletedOk'), { icon: 'success' })
  })

  async function confirmDeletePlay(play: StoryPlaySummary) {
    const confirmed = await askConfirm({
      tone: 'danger',
      title: t('story.playDeleteTitle'),
      content: t('story.playDeleteTip'),
      confirmText: t('common.delete'),
    })
    if (confirmed) await deletePlay(play)
  }

  function load() {
    void recommended.load()
    void plays.refresh()
  }

  return proxyRefs({ recommended, plays, deleting, load, confirmDeletePlay })
}
