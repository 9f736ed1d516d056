import { api } from '@/api'
import type { CatalogueFilters, EntryRecord, GoodsItemRecord, PlanRecord } from '@/api/modules/catalogue'
import { toListPage, type ListPage } from '@/utils/async/paged-list'

/** The state of a wall, with which its preview goes on paging. */
interface PreviewListHandoff<Entry> {
  list: Entry[]
  /** The last page that was loaded. */
  page: number
  limit: number
  total: number
  filters: CatalogueFilters
}

/** The plans or the goods, as their wall and their preview need them. */
export interface Catalogue<Entry extends EntryRecord> {
  fetchPage: (filters: CatalogueFilters, page: number, limit: number) => Promise<ListPage<Entry>>
  /** Set by the wall just before it opens the preview, which takes it once. */
  handoff?: PreviewListHandoff<Entry>
}

export const planCatalogue: Catalogue<PlanRecord> = {
  fetchPage: async (filters, page, limit) =>
    toListPage((await api.createVud.getPlans({ ...filters, page, limit })).data),
}

export const goodsCatalogue: Catalogue<GoodsItemRecord> = {
  fetchPage: async (filters, page, limit) =>
    toListPage((await api.createVud.getItems({ ...filters, page, limit })).data),
}
