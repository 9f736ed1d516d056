import { watch } from 'vue'
import { api } from '@/api'
import { useTimer } from '@/utils/async/timer'
import type { Playback } from '../messages/playback'
import type { Composer } from './composer'
import type { Quota } from './quota'
import type { ShowReplies } from './replies'

interface Dependencies {
  sessionId: string
  composer: Composer
  playback: Playback
  quota: Quota
  showReplies: ShowReplies
  isInFront: () => boolean
  isSuspended: () => boolean
}

/** Lets the dolls talk on by themselves, 12 to 22 s after the last response or the end of a suspension. */
export function startAutoReplies({
  sessionId,
  composer,
  playback,
  quota,
  showReplies,
  isInFront,
  isSuspended,
}: Dependencies) {
  const timer = useTimer()
  let isRequesting = false
  const canRun = () => !!sessionId && isInFront() && !isSuspended() && !quota.isEmpty && !composer.sending

  function schedule() {
    if (canRun() && !isRequesting)
      timer.start(12_000 + Math.floor(Math.random() * 10_000), () => void request())
    else timer.cancel()
  }
  watch(canRun, schedule)

  async function request() {
    isRequesting = true
    try {
      const { data } = await api.groupChat.autoReply(sessionId, playback.replyFields())
      if (data && isInFront() && showReplies(data)) void quota.fetchQuota()
    } catch (error) {
      quota.noteFailure(error)
      // The message of a rate limit has the same words as that of a used-up quota; only the usage tells them apart.
      if (quota.isEmpty) void quota.fetchQuota()
    }
    isRequesting = false
    schedule()
  }
}
