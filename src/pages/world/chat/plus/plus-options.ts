import { computed, proxyRefs, ref } from 'vue'
import { api } from '@/api'
import type { SuggestedAction } from '@/api/modules/appChat'
import { t } from '@/texts'
import { useLoader } from '@/utils/async/loader'
import type { Session } from '../turns/session'
import type { PlusKind } from './plus-card-text'

interface PlusOption {
  title: string
  desc: string
  /** One or two characters. */
  icon: string
}

const pools: Partial<Record<PlusKind, string[]>> = {
  treat: ['milktea', 'supper', 'breakfast', 'coffee', 'icecream', 'oden'],
  loc: ['school', 'cafe', 'seaside', 'night', 'library', 'bench'],
  inv: ['dinner', 'movie', 'walk', 'shop', 'exhibit', 'game'],
  vow: ['moon', 'talk', 'rain', 'exam', 'firework', 'early'],
}

/** Whether the sheet of this kind lists options to choose from. */
export const hasOptions = (kind: PlusKind) => kind in pools

const shuffled = <T>(list: readonly T[]): T[] =>
  list
    .map(item => ({ item, place: Math.random() }))
    .sort((a, b) => a.place - b.place)
    .map(({ item }) => item)

const localOptions = (kind: PlusKind): PlusOption[] =>
  shuffled(pools[kind]!)
    .slice(0, 4)
    .map(slug => `chat.plusPool.${kind}.${slug}`)
    .map(key => ({ title: t(`${key}.t`), desc: t(`${key}.d`), icon: t(`${key}.i`) }))

/** Four options from the service, filled up with built-in ones. */
export function createPlusOptions(agentId: string, session: Session) {
  const options = ref<PlusOption[]>([])
  const chosen = ref(0)

  async function request(kind: PlusKind) {
    const received = await api.appChat
      .actionSuggestions({ agentId, sessionId: session.sessionId(), actionType: kind })
      .then(
        reply => [reply.data?.options ?? []].flat(),
        () => [],
      )
    const builtIn = localOptions(kind)
    const valid = received
      .map((option, index) => readOption(option, builtIn[index]?.icon))
      .filter(({ title, desc }) => title && desc)
    const titles = valid.map(({ title }) => title)
    return [...valid, ...builtIn.filter(({ title }) => !titles.includes(title))].slice(0, 4)
  }

  const loader = useLoader(request, {
    onData(received) {
      options.value = received
      chosen.value = 0
    },
  })

  return proxyRefs({
    options,
    chosen,
    isLoading: computed(() => loader.loading),
    fetchPlusOpts(kind: PlusKind) {
      options.value = []
      return loader.load(kind)
    },
    cancel: loader.cancel,
  })
}

function readOption(option: SuggestedAction, icon = '✦'): PlusOption {
  const read = (...names: string[]) => String(names.map(name => option?.[name]).find(Boolean) ?? '').trim()
  return { title: read('title', 't'), desc: read('description', 'd'), icon: read('icon', 'i') || icon }
}
