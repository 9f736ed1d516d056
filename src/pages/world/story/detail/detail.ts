/*
 * Holds the state and actions of a story's detail page. `load` fetches the story and the user's
 * dolls side by side. `startPlay` makes sure the user is logged in, gets a play through
 * `claimOrStart`, and opens the play page with its id. That play is the active one, a claimed
 * guest trial or a fresh start, tried in this order.
 */
import { proxyRefs, ref } from 'vue'
import { api } from '@/api'
import { omitEmpty } from '@/api/call'
import { useCasting } from '@/features/story/casting/casting'
import { createPlayStart } from '@/features/story/start-play'
import { onPageHide, useOpenPage, usePageQuery } from '@/shell/pages'
import { showToast } from '@/shell/toast'
import { userStore } from '@/store/user'
import { openLogin, requireLogin } from '@/api/login'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { exclusive } from '@/utils/async/exclusive'
import { useLoader } from '@/utils/async/loader'
import { useTimer } from '@/utils/async/timer'

const route = 'pages/world/story/detail/index'

export function useStoryDetail() {
  const openPage = useOpenPage()
  const query = usePageQuery(route)
  const { id: storyId = '', agentId } = query
  /** A play that the user began as a guest on the web. It is claimed at most once. */
  let sharedTrial = query.share && query.guest ? { shareCode: query.share, guestId: query.guest } : undefined

  const casting = useCasting(() => storyId)
  const detail = useLoader(() => api.story.readerDetail(storyId, { agentId }), {
    // A failed load shows a message here only if earlier data is present. A failed first load
    // shows none.
    onError: (error): void => void (detail.data && showFailure(error, t('story.loadFail'))),
  })
  const starting = ref(false)
  const loginDelay = useTimer()
  onPageHide(loginDelay.cancel)

  function load() {
    void detail.load()
    void casting.dolls.load()
  }

  const start = createPlayStart(() => detail.data?.activePlayId)
  async function claimOrStart() {
    if (detail.data?.activePlayId) return api.story.start(storyId, agentId)
    const trial = sharedTrial
    const { castings } = casting
    // Cleared before the request goes out, so a failed claim is not repeated. The failure turns
    // into `undefined` below, and the same tap falls through to an ordinary start.
    sharedTrial = undefined
    const claim = trial && { ...trial, ...omitEmpty({ agentId }), castings }
    const claimed = claim && (await api.share.claimStoryTrial(claim).catch(() => undefined))?.data
    return claimed?.playId ? claimed : start(storyId, agentId, castings)
  }

  const startPlay = exclusive(starting, async () => {
    // A guest with a trial sees the toast first, and the login opens 600 ms later unless the page
    // is hidden meanwhile. After a successful login `startPlay` runs again, passes this check and
    // reaches the claim.
    if (sharedTrial && !userStore.isLoggedIn()) {
      showToast(t('story.trialLoginToContinue'))
      return loginDelay.start(600, async () => void ((await openLogin()) && startPlay()))
    }
    if (!(await requireLogin())) return
    try {
      const playId = (await claimOrStart())?.playId
      if (!playId) return showToast(t('story.startFail'), { icon: 'error' })
      const cover = detail.data?.coverUrl ?? undefined
      await openPage('pages/world/story/play/index', { playId, storyId, agentId, cover })
    } catch (error) {
      showFailure(error, t('story.startFail'))
    }
  })

  return proxyRefs({ storyId, detail, casting, starting, load, startPlay })
}
