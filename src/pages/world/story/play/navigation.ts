import type { StoryHistoryEntry } from '@/api/modules/story-reader'
import { askConfirm } from '@/shell/dialogs'
import { openPage, replacePage } from '@/shell/pages'
import { t } from '@/texts'
import { playRoute, type Play } from './play'

const settlementRoute = 'pages/world/story/settlement/index'

/** The pages that the reader leads to. */
export function createNavigation(play: Play) {
  const story = () => ({ storyId: play.storyId, agentId: play.agentId })
  const trial = () => (play.isTrial ? 1 : undefined)
  const restartStory = () => play.storyId && replacePage(playRoute, { ...story(), trial: trial() })

  return {
    restartStory,
    goSettle: () => openPage(settlementRoute, { playId: play.playId }),
    goAuthorProfile: () => openPage('pages/world/user/index', { userId: play.facts.authorId }),
    openPreview: (cover?: string | null) =>
      openPage(playRoute, { ...story(), preview: 1, trial: trial(), cover: cover ?? undefined }),
    openHistoryPlay: ({ playId, outcome }: StoryHistoryEntry) =>
      replacePage(playRoute, { ...story(), playId: outcome === 'playing' ? playId : undefined }),
    openHistorySettlement: ({ playId }: StoryHistoryEntry) =>
      openPage(settlementRoute, { playId, mode: 'view' }),

    async confirmTrialRefresh() {
      if (play.isStarting) return
      const confirmed = await askConfirm({
        tone: 'warning',
        title: t('story.trialRefreshConfirm'),
        confirmText: t('story.trialRefreshAction'),
      })
      if (confirmed) await restartStory()
    },
  }
}
