import { computed, proxyRefs, ref } from 'vue'
import { engramLabel } from '@/features/growth/engrams'
import { milestoneCategoryStyle, moodDotStyle, moodStyle } from '@/features/growth/styles'
import { onPageHide, onPageShow, openPage } from '@/shell/pages'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { useLoader } from '@/utils/async/loader'
import { commitBackSwipe } from './back-swipe'
import { useGalaxy } from './galaxy/connection'
import type { GalaxySelection } from './galaxy/contract'
import { layoutGalaxy } from './galaxy/layout'
import { loadAll } from './records'

const timelineEnd = 1000

/** "2026.01", in UTC as the stamps are. */
const formatMonth = (stamp: number) =>
  Number.isNaN(stamp) ? '' : new Date(stamp).toISOString().slice(0, 7).replace('-', '.')

/** A doll's memories and milestones, the one in focus, and the galaxy that shows them. */
export function useGrowth(agentId?: string) {
  const records = useLoader(() => loadAll(agentId!))
  if (agentId) void records.load()

  const engrams = computed(() => records.data?.engrams ?? [])
  const milestones = computed(() => records.data?.milestones ?? [])
  const layout = computed(() => layoutGalaxy(engrams.value, milestones.value))
  const focus = ref<GalaxySelection>({ type: 'memory', sourceIndex: 0 })
  const popupOpen = ref(false)
  const timelineValue = ref(timelineEnd)

  const galaxy = useGalaxy({
    sceneData: () => layout.value.scene,
    onSelect: select,
    onSwipe: commitBackSwipe,
    onUnavailable: () => showToast(t('growth.galaxyFallback'), { duration: 2500 }),
  })
  onPageShow(() => galaxy.send({ type: 'resume' }))
  onPageHide(() => galaxy.send({ type: 'pause' }))

  function select(selection: GalaxySelection) {
    const { scene } = layout.value
    const node = (selection.type === 'milestone' ? scene.milestones : scene.memories).find(
      ({ sourceIndex }) => sourceIndex === selection.sourceIndex,
    )
    if (!node) return
    if (node.type === 'milestone') galaxy.send({ type: 'focus', payload: { key: node.key, open: false } })
    focus.value = selection
    popupOpen.value = true
  }

  /** What the popup and the share card show. */
  const focused = computed(() => {
    const { type, sourceIndex } = focus.value
    if (type === 'milestone') {
      const { category, date, title, content } = milestones.value[sourceIndex]
      const style = milestoneCategoryStyle(category)
      return {
        tag: style.label,
        date: date ?? '',
        title,
        text: content ?? '',
        color: style.color,
        milestone: style,
      }
    }
    const engram = engrams.value.at(sourceIndex)
    const { mood = '', date, content } = engram ?? {}
    return {
      tag: moodStyle(mood).label,
      date: date ?? '',
      title: engramLabel(engram),
      text: content ?? '',
      color: moodDotStyle(mood).dot,
    }
  })

  return proxyRefs({
    records,
    engrams,
    milestones,
    galaxy,
    isFlat: computed(() => galaxy.state === 'unavailable'),
    focused,
    /** The index of the memory or milestone in focus; -1 while one of the other kind is. */
    focusedIndex: (type: GalaxySelection['type']) =>
      focus.value.type === type ? focus.value.sourceIndex : -1,
    popupOpen,
    timelineValue,
    timeLabels: computed(() => {
      const { startStamp, endStamp } = layout.value
      const stamp = startStamp + ((endStamp - startStamp) * timelineValue.value) / timelineEnd
      return { start: formatMonth(startStamp), end: formatMonth(endStamp), current: formatMonth(stamp) }
    }),
    select,
    scrub(value: number) {
      timelineValue.value = value
      galaxy.send({ type: 'scrub', payload: { ratio: value / timelineEnd } })
    },
    focusScrubbed() {
      const { memories } = layout.value.scene
      const { sourceIndex } =
        memories[Math.round((timelineValue.value / timelineEnd) * (memories.length - 1))]
      focus.value = { type: 'memory', sourceIndex }
    },
    resetGalaxyView() {
      timelineValue.value = timelineEnd
      galaxy.send({ type: 'reset' })
    },
    jumpTo: (date?: string | null) => date && openPage('pages/world/wacal/index/index', { sel: date }),
  })
}

export type Growth = ReturnType<typeof useGrowth>
