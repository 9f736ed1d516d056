import { computed, proxyRefs, ref, shallowReactive } from 'vue'
import { api } from '@/api'
import type { ComponentQuery } from '@/api/modules/avatar'
import { describeError } from '@/platform/log'
import { t } from '@/texts'
import type { Busy } from '../busy'
import type { Design } from '../design/design'
import type { DraftFields } from '../design/payload'
import {
  eyeMenuTab,
  eyeStateTabs,
  headCategory,
  isCustomMakeup,
  isFullMakeupTab,
  makeupCategory,
  normalizePart,
  outfitCategory,
  type Part,
} from '../parts/part'

/** Names a list: the tabs of a category, the parts of a tab, or the parts of an eye child tab. */
type Place = Pick<ComponentQuery, 'category' | 'subCategory' | 'childSubCategory'>

const defaultTabs: Record<string, string> = { [headCategory]: eyeMenuTab, [outfitCategory]: '衣服' }

const listKey = ({ category, subCategory = '', childSubCategory = '' }: Place) =>
  [category, subCategory, childSubCategory].join('__')

export const childValueOf = (entry: Part) =>
  entry.childSubCategory || entry.name || entry.subCategory || String(entry.id ?? '')

function isSameEyePart(one: Part, other: Part): boolean {
  const traits = (part: Part) => [
    String(part.id ?? ''),
    part.resourceUrl || part.waterMapUrl || part.previewUrl,
    part.name,
  ]
  return traits(one).some((trait, index) => trait && trait === traits(other)[index])
}

function placed(part: Part, { subCategory, childSubCategory }: Place): Part {
  if (!subCategory) return part
  return {
    ...part,
    subCategory: part.subCategory || subCategory,
    _tabName: childSubCategory || subCategory,
    ...(childSubCategory && {
      childSubCategory: part.childSubCategory || childSubCategory,
      _parentTabName: subCategory,
    }),
  }
}

/** The lists of parts, each fetched when the user reaches it and shown from memory until its next response. */
export function createCatalogue({ design, busy, draft }: { design: Design; busy: Busy; draft: DraftFields }) {
  const category = ref(headCategory)
  const tab = ref('')
  const childTab = ref('')
  const lists = shallowReactive(new Map<string, Part[]>())
  /** The running or failed request of each list. */
  const requests = shallowReactive(new Map<string, { failed: boolean }>())

  const place = computed<Place>(() => ({
    category: category.value,
    subCategory: tab.value,
    childSubCategory: childTab.value,
  }))
  const listAt = (place: Place) => lists.get(listKey(place)) ?? []
  const isOpen = ({ category: name, subCategory = '' }: Place) =>
    category.value === name && tab.value === subCategory
  /** The tab name of the parts that the grid shows. */
  const partTab = computed(() => childTab.value || tab.value)

  function queryOf(place: Place): ComponentQuery {
    if (!place.subCategory) return { category: place.category, groupId: draft.groupId }
    const fitHeadIds = listAt({ category: headCategory })
      .filter(({ name = '' }) => eyeStateTabs.includes(name) && design.inTab(name).length)
      .flatMap(({ id }) => id ?? [])
    const fitsHeads = place.category === makeupCategory && fitHeadIds.length > 0
    return { ...place, groupId: draft.groupId, dollId: draft.id || null, ...(fitsHeads && { fitHeadIds }) }
  }

  /** Undefined when the request failed or a newer one for the same list has started. */
  async function fetchList(place: Place): Promise<Part[] | undefined> {
    if (place.subCategory && !draft.groupId) return []
    const key = listKey(place)
    const request = { failed: false }
    requests.set(key, request)
    try {
      const { data } = await api.createVud.getComponentsList(queryOf(place))
      if (requests.get(key) !== request) return undefined
      const offered = data.filter(record => record && (record.status ?? 1) === 1)
      lists.set(
        key,
        offered.map(record => placed(normalizePart(record), place)),
      )
      requests.delete(key)
      return lists.get(key)
    } catch (error) {
      console.warn('[avatar] list not loaded', place, describeError(error))
      if (requests.get(key) === request) requests.set(key, { failed: true })
      return undefined
    }
  }

  /** Opens the child tab of the worn eye part and fetches all of them. An old draft's eye part moves into its own. */
  async function settleEyeTabs(eyeTab: Place, entries: Part[]) {
    const values = entries.map(childValueOf).filter(Boolean)
    const worn = design.worn.find(part => part._parentTabName === eyeMenuTab)?.childSubCategory ?? ''
    const first = [worn, childTab.value].find(value => values.includes(value)) ?? values[0]
    if (!first) return
    if (isOpen(eyeTab)) childTab.value ||= first
    for (const childSubCategory of new Set([first, ...values])) {
      const list = await fetchList({ ...eyeTab, childSubCategory })
      const [legacy] = design.inTab(eyeMenuTab)
      const match = legacy && list?.find(part => isSameEyePart(part, design.configured(legacy)))
      if (!match || design.inTab(childSubCategory).length) continue
      design.move(legacy, match)
      if (isOpen(eyeTab)) childTab.value = childSubCategory
      return
    }
  }

  async function loadTab(name: string) {
    tab.value = name
    childTab.value = ''
    const opened = { category: category.value, subCategory: name }
    const list = await fetchList(opened)
    if (list && name === eyeMenuTab) await settleEyeTabs(opened, list)
  }

  const withOverlay = (work: () => Promise<unknown>) => busy.during(t('avatarBuilder.loadingModel'), work)
  const openTab = (name: string) => withOverlay(() => loadTab(name))

  function openChildTab(value: string) {
    childTab.value = value
    return withOverlay(() => fetchList(place.value))
  }

  /** `quiet` leaves the overlay to the caller. */
  async function openCategory(name: string, { quiet = false } = {}) {
    category.value = name
    tab.value = childTab.value = ''
    const tabs = await fetchList({ category: name })
    const first = tabs?.find(entry => entry.name === defaultTabs[name]) ?? tabs?.[0]
    if (first?.name && isOpen({ category: name })) await (quiet ? loadTab : openTab)(first.name)
  }

  const parts = computed(() => {
    if (!tab.value || partTab.value === eyeMenuTab) return []
    const offersCustom = category.value === makeupCategory && isFullMakeupTab(tab.value)
    const list = lists.get(listKey(place.value)) ?? design.inTab(partTab.value)
    return list.filter(part => offersCustom || !isCustomMakeup(part))
  })
  const request = computed(() => requests.get(listKey(place.value)))
  const hasList = computed(() => !!tab.value && lists.has(listKey(place.value)))

  return proxyRefs({
    category,
    tab,
    childTab,
    partTab,
    tabs: computed(() => listAt({ category: category.value })),
    childTabs: computed(() =>
      tab.value === eyeMenuTab ? listAt({ category: category.value, subCategory: eyeMenuTab }) : [],
    ),
    parts,
    /** These two report the request only while there is no earlier list to show. */
    isLoading: computed(() => !hasList.value && request.value?.failed === false),
    failed: computed(() => !hasList.value && !!request.value?.failed),
    openCategory,
    openTab,
    openChildTab,
    retry() {
      if (childTab.value) return openChildTab(childTab.value)
      return tab.value ? openTab(tab.value) : openCategory(category.value)
    },
  })
}

export type Catalogue = ReturnType<typeof createCatalogue>
