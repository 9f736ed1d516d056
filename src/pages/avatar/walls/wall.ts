/*
 * Builds the plan wall and the goods wall on one shared base: a set of filters, a paged list and
 * the way into a preview page. The list reads the filters whenever it fetches a page, so a change
 * means altering that object and then reloading. The choices offered for the filters come from
 * loaders of their own, apart from the list. A preview receives the loaded rows through the
 * catalogue's `handoff`, and its page query carries only the id and the position.
 */
import { reactive, shallowReactive } from 'vue'
import { api } from '@/api'
import type { CatalogueFilters, EntryRecord } from '@/api/modules/catalogue'
import { goodsCatalogue, planCatalogue, type Catalogue } from '@/features/catalogue/lists'
import { entryKey } from '@/features/catalogue/records'
import { openPage } from '@/shell/pages'
import { t } from '@/texts'
import { requireLogin } from '@/api/login'
import { useLoader } from '@/utils/async/loader'
import { usePagedList } from '@/utils/async/paged-list'

/** A filtered list of plans or goods. */
function createWall<Entry extends EntryRecord>(
  catalogue: Catalogue<Entry>,
  previewRoute: `diyVudPage/avatar/${'plan' | 'item'}-preview`,
  moreFilters: Partial<CatalogueFilters> = {},
) {
  // The list's fetch function holds on to this very object. Change its fields but never swap it,
  // or the list would go on using the old filters.
  const filters = reactive<CatalogueFilters>({ keyword: '', scale: '', sort: 'DEFAULT', ...moreFilters })
  const list = usePagedList((page, limit) => catalogue.fetchPage(filters, page, limit), { key: entryKey })

  return {
    filters,
    list,
    /** Height by width of the covers that have loaded, by path. They outlive the cards, which exist only near the view. */
    coverRatios: shallowReactive(new Map<string, number>()),
    // Only the given fields change, so a new keyword keeps the chosen scale and sort.
    filter(change: Partial<CatalogueFilters>) {
      Object.assign(filters, change)
      void list.reload()
    },
    loadIfNeeded() {
      if (!list.loaded && !list.loading) void list.reload()
    },
    async refresh() {
      // Does nothing while the very first load is still running; in every other state the list is
      // refreshed.
      if (list.loaded || !list.loading) await list.refresh()
    },
    openPreview(entry: Entry) {
      const { items, lastPage: page, pageSize: limit, total = 0 } = list
      // The array and the filters are copied, so later paging or filtering on the wall does not
      // change what the preview was given. This has to be set before the page opens.
      catalogue.handoff = { list: [...items], page, limit, total, filters: { ...filters } }
      // An entry that is no longer in the list has index -1, which becomes 0.
      void openPage(previewRoute, { id: entry.id, index: Math.max(0, items.indexOf(entry)) })
    },
  }
}

export function createPlanWall() {
  const wall = createWall(planCatalogue, 'diyVudPage/avatar/plan-preview')
  const scales = useLoader(async () => (await api.createVud.getPlanScales()).data)
  return {
    ...wall,
    scales,
    loadChoices: () => void scales.load(),
    async goSubmitEntry() {
      // The keyword is read after the login has succeeded, so the form gets the search word of
      // that moment as `name`.
      if (await requireLogin({ content: t('avatarSelect.submitLoginTip') }))
        void openPage('diyVudPage/avatar/plan-submit', { name: wall.filters.keyword })
    },
  }
}

export function createGoodsWall() {
  const scales = useLoader(async () => (await api.createVud.getItemScales()).data)
  const categories = useLoader(async () => (await api.createVud.getItemCategories()).data)
  return {
    ...createWall(goodsCatalogue, 'diyVudPage/avatar/item-preview', { category: '' }),
    scales,
    categories,
    // Both requests run side by side, and the caller gets no promise to wait for.
    loadChoices: () => void Promise.all([categories.load(), scales.load()]),
    async goSubmitEntry() {
      if (await requireLogin({ content: t('avatarSelect.itemSubmitLoginTip') }))
        void openPage('diyVudPage/avatar/item-submit')
    },
  }
}

export type Wall<Entry extends EntryRecord> = ReturnType<typeof createWall<Entry>> & {
  goSubmitEntry(): Promise<void>
}
export type PlanWall = ReturnType<typeof createPlanWall>
export type GoodsWall = ReturnType<typeof createGoodsWall>
