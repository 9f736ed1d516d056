import { api } from '@/api'
import type { Id } from '@/api/call'
import type { Castings, StoryPlayState } from '@/api/modules/story-reader'
import { sendOnce } from '@/utils/async/write'

/**
 * Returns `api.story.start` for a new play. After a lost reply, an unfinished play other than `activePlayId`, which the
 * page knows from before, is the one that was started.
 */
export const createPlayStart = (activePlayId: () => Id | null | undefined) =>
  sendOnce<[storyId: Id, agentId?: Id, castings?: Castings], StoryPlayState | null>({
    send: api.story.start,
    async find(storyId, agentId) {
      const playId = (await api.story.readerDetail(storyId, { agentId }))?.activePlayId
      if (playId && playId !== activePlayId()) return { ...(await api.story.playState(playId)), playId }
    },
  })
