/*
 * Holds the state of a page with three tabs: two filtered walls, plans and goods, and the user's
 * own dolls. The page query seeds the open tab and its filters, and later changes are written back
 * to it. Showing the page or switching tabs loads what is missing, and pulling down reloads the
 * open tab. One search box serves both walls and acts on the list through the `keyword` filter.
 */
import { computed, proxyRefs, ref, watch } from 'vue'
import { useLayerBack } from '@/components/ui/modal'
import { addToSearchHistory } from '@/features/search/search-history'
import {
  onPageShow,
  onPullDownRefresh,
  pageScrollTo,
  usePage,
  usePageQuery,
  useSetPageQuery,
} from '@/shell/pages'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { createDolls } from './make/dolls'
import { createGoodsWall, createPlanWall } from './walls/wall'

export const mainTabs = [
  { id: 'plan', text: 'avatarSelect.tabPlan' },
  { id: 'item', text: 'avatarSelect.tabItem' },
  { id: 'make', text: 'avatarSelect.tabMake' },
] as const
type Tab = (typeof mainTabs)[number]['id']

const searches = {
  plan: { historyKey: 'planSearchHistory', placeholder: 'avatarSelect.searchPlaceholder' },
  item: { historyKey: 'itemSearchHistory', placeholder: 'avatarSelect.itemSearchPlaceholder' },
} as const

const route = 'pages/avatar/index'

export function createAvatarHome() {
  const page = usePage()
  const { tab = 'plan', ...firstFilters } = usePageQuery(route)
  const activeTab = ref(tab as Tab)
  const tabs = { plan: createPlanWall(), item: createGoodsWall(), make: createDolls() }
  // The dolls tab gets a throwaway object, so filters from the query are dropped when the page
  // opens there.
  const filters = () => (activeTab.value === 'make' ? {} : tabs[activeTab.value].filters)
  // Runs before the lists load, so the first request already carries the filters of the query.
  Object.assign(filters(), firstFilters)

  // A reload, and a visitor's login, open the page anew.
  const setQuery = useSetPageQuery(route)
  // The order matters: the goods wall's own category overrides the empty one, while the dolls tab
  // writes the empty one.
  watch([activeTab, filters], () => setQuery({ tab: activeTab.value, category: '', ...filters() }), {
    deep: true,
  })

  tabs.plan.loadChoices()
  tabs.item.loadChoices()
  watch(activeTab, tab => tabs[tab].loadIfNeeded())
  onPageShow(() => {
    tabs.plan.loadIfNeeded()
    // Dolls are requested again on every show of their tab, whereas a wall that has loaded is left
    // alone.
    if (activeTab.value === 'make') void tabs.make.refresh()
    else tabs[activeTab.value].loadIfNeeded()
  })
  onPullDownRefresh(() => {
    // `loadChoices` returns nothing to wait for, so the pull lasts only as long as the list's
    // refresh.
    if (activeTab.value !== 'make') tabs[activeTab.value].loadChoices()
    return tabs[activeTab.value].refresh()
  })

  // The tab cannot change during a search.
  const searchTab = computed(() => (activeTab.value === 'item' ? 'item' : 'plan'))
  const searchText = ref(firstFilters.keyword ?? '')
  const searchPanelVisible = ref(false)
  // Follows the applied filter and not the text in the box, so typing alone does not enter this
  // mode.
  const searchResultMode = computed(() => !!tabs[searchTab.value].filters.keyword)

  function showResults(keyword: string) {
    searchText.value = keyword
    searchPanelVisible.value = false
    tabs[searchTab.value].filter({ keyword })
    pageScrollTo(page, 0, 'auto')
  }
  // An empty keyword clears the box and the filter together and reloads the full list.
  const exitSearchResult = () => showResults('')
  useLayerBack(() => searchResultMode.value, exitSearchResult)

  return proxyRefs({
    ...tabs,
    activeTab,
    search: computed(() => searches[searchTab.value]),
    searchText,
    searchPanelVisible,
    searchResultMode,
    exitSearchResult,
    submitSearch(text: string) {
      const keyword = text.trim()
      // Text of spaces only ends here and leaves the current results as they are.
      if (!keyword) return showToast(t('world.searchEmpty'))
      addToSearchHistory(searches[searchTab.value].historyKey, keyword)
      showResults(keyword)
    },
  })
}
export type AvatarHome = ReturnType<typeof createAvatarHome>
