import { computed, proxyRefs, ref } from 'vue'
import { api } from '@/api'
import { omitEmpty } from '@/api/call'
import { writeBrowseContext } from '@/features/world/browse-context'
import { openPage } from '@/shell/pages'
import { userStore } from '@/store/user'
import { usePagedList, type PagedListState } from '@/utils/async/paged-list'
import { dollItem, mergeByTime, storyItem, type WorldFeedItem } from './feed-items'

/** In the order of the tabs and of a swipe. */
export const channels = [
  { id: 'following', text: 'world.recommended' },
  { id: 'discover', text: 'world.popular' },
  { id: 'dolls', text: 'world.publicRaise' },
  { id: 'stories', text: 'world.story' },
] as const
export type Channel = (typeof channels)[number]['id']

const pageSize = 20
const visitorPageSize = 6

/** A list in which a repeated card keeps its first position and takes its latest data. */
function useCards(request: (page: number) => Promise<WorldFeedItem[]>) {
  const list: PagedListState<WorldFeedItem> = usePagedList(
    async page => {
      const received = await request(page)
      const latest = new Map(received.filter(item => item.id).map(item => [item.key, item]))
      for (const shown of list.items) Object.assign(shown, latest.get(shown.key))
      return { items: [...latest.values()], hasMore: userStore.isLoggedIn() && received.length >= pageSize }
    },
    { key: item => item.key, pageSize },
  )
  return list
}

/** The feed's filters and its two lists, dolls and stories, each of which pages by itself. */
export function createFeed() {
  const channel = ref<Channel>('discover')
  /** Stays in force on every channel and in a search. */
  const tag = ref('')
  /** Empty unless the results of a search are shown. */
  const keyword = ref('')
  const showAgents = computed(() => channel.value !== 'stories')
  const showStories = computed(() => channel.value !== 'dolls' && !keyword.value)

  const stories = useCards(async page => {
    if (!userStore.isLoggedIn()) return []
    const scope = channel.value === 'following' ? 'following' : 'discover'
    const { list } = await api.story.feed({ scope, page, limit: pageSize })
    return list.map(storyItem)
  })

  const dolls = useCards(async page => {
    if (page > 1) void stories.loadMore()
    const { data } = await api.varIvazu.getwordList({
      page,
      limit: userStore.isLoggedIn() ? pageSize : visitorPageSize,
      ...omitEmpty({
        tag: tag.value,
        name: keyword.value,
        enableFollow: channel.value === 'following' ? '1' : '',
      }),
    })
    return data.list.map(dollItem)
  })

  /** The list whose loading, failure and end the page shows: the dolls, and the stories once those have run out. */
  const leadingList = computed(() => {
    const dollsEnded = dolls.loaded && !dolls.hasMore
    // Without any doll, stories that are still loading or have failed must not read as an empty feed.
    const storiesRemain = stories.hasMore || (showStories.value && !stories.loaded && !dolls.items.length)
    return !showAgents.value || (dollsEnded && storiesRemain) ? stories : dolls
  })

  const items = computed(() => {
    if (!showAgents.value) return stories.items
    // Stories that come first wait for the dolls, which would push them around.
    return dolls.loaded && showStories.value ? mergeByTime(dolls.items, stories.items) : dolls.items
  })

  function reload() {
    void (showAgents.value ? dolls.reload() : dolls.clear())
    void (showStories.value ? stories.reload() : stories.clear())
  }

  /** Also ends a search. */
  function showChannel(id: Channel) {
    if (id === channel.value && !keyword.value) return
    channel.value = id
    keyword.value = ''
    reload()
  }

  function chooseTag(text: string) {
    if (text === tag.value) return
    tag.value = text
    reload()
  }

  function search(text: string) {
    keyword.value = text
    if (channel.value !== 'following') channel.value = 'discover'
    reload()
  }

  function open({ type, id, cover, userId }: WorldFeedItem) {
    if (type === 'story') return openPage('pages/world/story/play/index', { storyId: id, cover })
    writeBrowseContext(dolls.items.map(doll => ({ agentId: doll.id, userId: doll.userId })))
    return openPage('pages/world/detail/index', {
      id,
      browse: 1,
      ...(userStore.isSelf(userId) && { isSelf: 1 }),
    })
  }

  return proxyRefs({
    channel,
    tag,
    keyword,
    leadingList,
    items,
    reload,
    showChannel,
    chooseTag,
    search,
    open,
  })
}
