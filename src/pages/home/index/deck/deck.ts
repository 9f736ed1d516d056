import { computed, proxyRefs, ref, shallowRef, watch } from 'vue'
import { api } from '@/api'
import { holdRequests } from '@/api/http'
import type { AgentRecord } from '@/api/modules/agent'
import { agentIdOf, agentNameOf, dollTypeKey, dollTypeLabel, type DollTypeKey } from '@/features/doll/doll'
import { describeError } from '@/platform/log'
import { useAppEvent } from '@/shell/events'
import { userStore } from '@/store/user'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { loadDollPins, pinnedAgentIds } from '@/features/doll/doll-pins'

export interface DeckDoll {
  agentId: string
  name: string
  pinned: boolean
  typeKey: DollTypeKey
  typeLabel: string
  /** The portrait, else the logo; empty for the default figure. */
  picture: string
  proactiveMessage: string
  canDelete: boolean
}

/** Pinned dolls in pin order, then the others as the service lists them. */
export function orderDeck(agents: readonly AgentRecord[], pinnedIds: readonly string[]): DeckDoll[] {
  const dolls = agents.map((agent): DeckDoll => {
    const agentId = agentIdOf(agent)
    return {
      agentId,
      name: agentNameOf(agent),
      pinned: pinnedIds.includes(agentId),
      typeKey: dollTypeKey(agent),
      typeLabel: dollTypeLabel(agent),
      picture: agent.agentAvatar || agent.agentLogo || '',
      proactiveMessage: agent.proactiveMessage?.trim() ?? '',
      canDelete: ['', '0'].includes(String(agent.citedCnt ?? '')),
    }
  })
  const place = (doll: DeckDoll) => pinnedIds.indexOf(doll.agentId)
  return [
    ...dolls.filter(doll => doll.pinned).sort((a, b) => place(a) - place(b)),
    ...dolls.filter(doll => !doll.pinned),
  ]
}

/** Cache of the last home page, so that returning from another tab shows the same doll at once. */
let last: { user: string; agents: AgentRecord[]; shownId?: string } | undefined

const wait = (ms: number) => new Promise(resolve => setTimeout(resolve, ms))

const requestDolls = () => ({ pins: loadDollPins(), list: api.agent.getAgentList() })
let prefetched: ReturnType<typeof requestDolls> | undefined

/** Sends the requests of the next deck's first load, so that they run while the page is being mounted. */
export function prefetchDolls() {
  prefetched = userStore.isLoggedIn() ? requestDolls() : undefined
  prefetched?.list.catch(() => {}) // `load` shows the failure
}

const nextPaint = () => new Promise(resolve => requestAnimationFrame(() => setTimeout(resolve)))

/** For the app's start: a dozen requests for badges and pop-ups would delay the first doll on a slow phone. */
export function paintDollsFirst() {
  if (!prefetched) return
  const painted = Promise.allSettled([prefetched.pins, prefetched.list]).then(nextPaint)
  holdRequests(Promise.race([painted, wait(1000)]))
}

/** All dolls of the user, and the one on screen. */
export function createDeck(firstId = '') {
  const isKnown =
    userStore.isLoggedIn() &&
    last?.user === userStore.storageId() &&
    (!firstId || last.agents.some(agent => agentIdOf(agent) === firstId)) // not for a doll that is newer than the cache
  const known = isKnown ? last : undefined
  // The cached doll is painted before the requests that only refresh the page.
  if (known) holdRequests(Promise.race([nextPaint(), wait(1000)]))
  const agents = shallowRef<AgentRecord[]>(known?.agents ?? [])
  const loading = ref(userStore.isLoggedIn() && !known)
  // The page loads them when it shows again.
  useAppEvent('user-login', () => (loading.value = !agents.value.length))
  /** Why there are no dolls to show. */
  const failure = shallowRef<unknown>()
  /** The latest request, while it runs. */
  let request: object | undefined

  const dolls = computed(() => orderDeck(agents.value, pinnedAgentIds.value))

  // Tracked by id, so that the doll stays on screen when the order changes.
  const currentId = ref(firstId || known?.shownId || '')
  const lastIndex = ref(0)
  const index = computed(() => {
    const found = dolls.value.findIndex(doll => doll.agentId === currentId.value)
    return found < 0 ? Math.max(0, Math.min(lastIndex.value, dolls.value.length - 1)) : found
  })
  const current = computed((): DeckDoll | undefined => dolls.value[index.value])
  watch(
    current,
    doll => {
      if (!doll) return
      lastIndex.value = index.value
      currentId.value = doll.agentId
      if (last) last.shownId = doll.agentId
    },
    { immediate: true, flush: 'sync' },
  )

  /** The net number of turns since the page opened: the offset of the portrait strip. */
  const position = ref(0)
  const neighbour = (offset: number) => dolls.value.at((index.value + offset) % dolls.value.length)

  /** A quiet load says nothing when it fails and there are dolls to show. */
  async function load({ isQuiet = false } = {}) {
    if (!userStore.isLoggedIn()) {
      agents.value = []
      loading.value = false
      failure.value = undefined
      return
    }
    const own = (request = {})
    const user = userStore.storageId()
    const { pins, list } = prefetched ?? requestDolls()
    prefetched = undefined
    try {
      const { data } = await list
      if (loading.value) await Promise.race([pins, wait(500)]) // avoids showing an unpinned doll first
      if (own !== request) return
      agents.value = data
      last = { user, agents: agents.value, shownId: current.value?.agentId }
      failure.value = undefined
    } catch (error) {
      if (own !== request) return
      failure.value = agents.value.length ? undefined : error
      if (agents.value.length && !isQuiet) showFailure(error, t('home.getAgentListFailed'))
    }
    request = undefined
    loading.value = false
  }

  function change(agentId: string, edit: (agent: AgentRecord) => AgentRecord[]) {
    agents.value = agents.value.flatMap(agent => (agentIdOf(agent) === agentId ? edit(agent) : agent))
    if (last) last.agents = agents.value
    if (request) void load() // the running request may return the list from before the change
  }

  return proxyRefs({
    agents,
    dolls,
    index,
    current,
    position,
    loading,
    failure,
    neighbour,
    load,
    retry() {
      loading.value = true
      return load()
    },
    /** Turns to the next (1) or the previous (-1) doll, wrapping around. */
    turn(step: 1 | -1) {
      if (dolls.value.length < 2) return
      currentId.value = neighbour(step)!.agentId
      position.value += step
    },
    show(agentId: string) {
      if (dolls.value.some(doll => doll.agentId === agentId)) currentId.value = agentId
    },
    remove: (agentId: string) => change(agentId, () => []),
    /** Marks the doll's proactive message as read. */
    readMessage(agentId: string) {
      change(agentId, agent => [{ ...agent, proactiveMessage: '' }])
      api.agent
        .readProactiveRecall(agentId)
        .catch(error => console.warn('[home] marking the message as read failed', describeError(error)))
    },
  })
}

export type Deck = ReturnType<typeof createDeck>
