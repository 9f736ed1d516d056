import { computed, inject, provide, proxyRefs, ref, watch, type InjectionKey } from 'vue'
import { api } from '@/api'
import { useMurmurCommentActions } from '@/features/murmur/comment-actions'
import { readStorage, writeStorage } from '@/platform/storage'
import { onPageShow, usePageQuery, useSetPageQuery } from '@/shell/pages'
import { userStore } from '@/store/user'
import { useLoader } from '@/utils/async/loader'
import { createChats } from './chats'
import { createComposer } from './feed/composer'
import { createCover } from './feed/cover'
import { createFeed } from './feed/feed'
import { createNotifications } from './feed/notifications'
import { createSpeakPanel } from './feed/speak-panel'
import { createGuide } from './guide'
import { createPlays } from './plays'

export type HubTab = 'feed' | 'chat' | 'story'

const route = 'pages/world/murmur/index'
const feedEnabledKey = 'murmurFeedEnabled'

function readFeedEnabled() {
  const stored = readStorage(feedEnabledKey) ?? ''
  return stored === '' || !!stored
}

function buildHub() {
  const feedEnabled = ref(readFeedEnabled())
  const tabs = computed<HubTab[]>(() => (feedEnabled.value ? ['feed', 'chat', 'story'] : ['chat', 'story']))
  const { tab: first } = usePageQuery(route)
  const tab = ref(tabs.value.find(id => id === first) ?? tabs.value[0])
  const setQuery = useSetPageQuery(route)

  const feed = createFeed()
  const cover = createCover()
  const notifications = createNotifications()
  const speakPanel = createSpeakPanel(feed)
  const actions = useMurmurCommentActions(feed.posts, speakPanel.loadOptions)
  const composer = createComposer({ feed, latest: actions.latest, afterSend: speakPanel.loadOptions })
  const chats = createChats(() => tab.value === 'chat')
  const plays = createPlays()
  const guide = createGuide(() => tabs.value)

  async function loadFeed(load = feed.posts.refresh) {
    if (!feedEnabled.value) return
    cover.load()
    notifications.load()
    await load()
  }

  const access = useLoader(api.murmur.feedAccess, {
    onData({ data }) {
      feedEnabled.value = data !== false
      writeStorage(feedEnabledKey, feedEnabled.value)
      if (!speakPanel.visible) guide.schedule()
    },
  })

  watch(feedEnabled, enabled => {
    if (enabled) return loadFeed()
    feed.posts.clear()
    notifications.clear()
    if (tab.value === 'feed') tab.value = 'chat'
  })

  watch(tab, entered => {
    setQuery({ tab: entered }) // a visitor's login loads the page anew
    cover.collapse()
    composer.close()
    if (entered === 'chat') void chats.load()
    if (entered === 'story') void plays.list.reload()
    else plays.list.clear()
  })
  if (tab.value === 'story') void plays.list.reload()

  onPageShow(() => {
    void chats.load()
    void plays.list.update()
    if (userStore.isLoggedIn()) void access.load()
    void loadFeed(feed.posts.loaded ? feed.posts.update : undefined)
  })

  return proxyRefs({
    tabs,
    tab,
    feed,
    cover,
    notifications,
    speakPanel,
    actions,
    composer,
    chats,
    plays,
    guide,
    refreshFeed: () => loadFeed(),
  })
}

const hubKey: InjectionKey<ReturnType<typeof buildHub>> = Symbol('murmur hub')

export function createHub() {
  const hub = buildHub()
  provide(hubKey, hub)
  return hub
}

export const useHub = () => inject(hubKey)!
