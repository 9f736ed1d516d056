import { openLogin } from '@/api/login'
import { isVoiceCallSupported } from '@/platform/voice-call'
import { writeStorage } from '@/platform/storage'
import { openPage } from '@/shell/pages'
import type { PageTarget } from '@/shell/routes'
import { showToast } from '@/shell/toast'
import { userStore } from '@/store/user'
import { t } from '@/texts'
import type { Deck, DeckDoll } from './deck/deck'

const go = (...target: PageTarget) => void openPage(...target)

const logIn = async () => userStore.isLoggedIn() || openLogin()

/** Opens the pages that the home page links to. */
export function createNavigation(deck: Deck) {
  const forUser = (run: () => void) => async () => {
    if (!userStore.isLoggedIn()) showToast(t('home.loginFirst'))
    if (await logIn()) run()
  }
  /** For pages that need the current doll. */
  const forDoll = (run: (doll: DeckDoll) => void) =>
    forUser(() => {
      if (deck.current) run(deck.current)
    })
  const named = ({ agentId, name }: DeckDoll) => ({ agentId, name })

  return {
    callSupported: isVoiceCallSupported(),
    sculpt: forDoll(({ agentId }) => go('homeCom/role-config/index', { agentId })),
    bind: forDoll(({ agentId }) => {
      writeStorage('deviceManageAgentId', agentId)
      go('pages/device/management/index', { agentId }) // the query survives a reload
    }),
    story: forDoll(doll => go('pages/world/story/library/index', named(doll))),
    growth: forDoll(doll => go('pages/world/growth/index/index', named(doll))),
    relation: forUser(() => go('pages/relation/index', { agentId: deck.current?.agentId })),
    chat: forDoll(({ agentId, name, picture, proactiveMessage }) => {
      if (proactiveMessage) deck.readMessage(agentId)
      go('pages/world/chat/index', { agentId, agentName: name, avatar: picture })
    }),
    call: forDoll(({ agentId, name, picture }) =>
      go('pages/world/call/index', { agentId, agentName: name, avatar: picture }),
    ),
    group: async () => (await logIn()) && go('pages/world/group-rooms/index'),
    voice: forUser(() => go('pages/sound/vud/index')),
    vault: forUser(() => go('pages/world/vault/overview/index')),
    calendar: forUser(() => go('pages/world/wacal/index/index')),
    /** A visitor may be looking for dolls of their own, which the home page shows after the login. */
    importDoll: () => go(userStore.isLoggedIn() ? 'pages/auth/import/index' : 'pages/auth/login/index'),
  }
}
