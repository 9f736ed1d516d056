import { computed, proxyRefs, ref, shallowRef } from 'vue'
import type { RiskSegment } from '@/api/modules/story'
import { t } from '@/texts'
import type { Story } from '../story'
import type { View } from '../view'
import { placeOf, readRiskSegments } from './risks'

export type Refusals = ReturnType<typeof createRefusals>

const messageOf = ({ words }: RiskSegment) =>
  words.length ? t('story.riskFieldHit', [words.join(' / ')]) : t('story.riskFieldNote')

/** The texts that moderation refused, from a refused save or publication until the next successful save. */
export function createRefusals(story: Story, view: View) {
  const segments = shallowRef<RiskSegment[]>([])
  const isOpen = ref(false)
  /** The refused save was the one on leaving, so the sheet offers to leave without it. */
  const offersExit = ref(false)

  /** Those that have not been edited since. */
  const live = computed(() =>
    segments.value
      .map(segment => ({ segment, place: placeOf(segment.path, story.script) }))
      .filter(
        ({ segment, place: { value } }) => typeof value !== 'string' || value.trim() === segment.text.trim(),
      ),
  )

  const messages = computed(() => {
    const byPath = new Map<string, string>()
    for (const { segment, place } of live.value) {
      const beats = place.beatsChapter === undefined ? [] : [`chapter[${place.beatsChapter}].beats`]
      for (const path of [segment.path, ...beats]) if (!byPath.has(path)) byPath.set(path, messageOf(segment))
    }
    return byPath
  })

  return proxyRefs({
    isOpen,
    offersExit,
    live,
    messages,
    /** Opens the sheet if the failure names refused texts, and returns whether it did. */
    show(error: unknown, { onLeaving = false } = {}): boolean {
      const refused = readRiskSegments(error, story.script)
      if (!refused.length) return false
      segments.value = refused
      offersExit.value = onLeaving
      isOpen.value = true
      return true
    },
    clear() {
      segments.value = []
      isOpen.value = false
    },
    goTo({ path }: RiskSegment) {
      const { step, beatsChapter } = placeOf(path, story.script)
      isOpen.value = false
      view.show(step)
      view.fullField = undefined
      view.beatsChapter = beatsChapter
    },
  })
}
